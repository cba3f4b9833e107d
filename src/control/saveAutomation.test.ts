import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { cloudService } from '#/communication/cloud/api/cloudService';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { saveAutomation } from './saveAutomation';
import { openTestHome, type TestHome } from './testing/openTestHome';

let home: TestHome;
const saved: string[] = [];
const save = vi.fn();
beforeEach(() => {
  home = openTestHome();
  saved.length = 0;
  save.mockReset().mockResolvedValue(undefined);
  vi.spyOn(AutomationService, 'saveAutomation').mockImplementation(async (_token, { automations }) => {
    saved.push(automations.map(({ id, isEnabled }) => `${id} ${isEnabled ? 'on' : 'off'}`).join(', '));
    await save();
  });
  for (const id of ['a', 'b']) home.store.dispatch(automationActions.addAutomation(automation(id)));
});
afterEach(() => home.close());

const automation = (id: string): Automation => ({
  id,
  name: id,
  isEnabled: true,
  triggers: [],
  actions: [],
  conditions: [],
});
const switchOff = (id: string) => saveAutomation(id, (stored) => stored && { ...stored, isEnabled: false });
const stored = () => Object.values(home.store.getState().automations).map(({ id }) => id);

test('changes made at once wait for each other, and the last list holds them all', async () => {
  save.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 3000)));
  const changes = [
    switchOff('a'),
    saveAutomation('c', () => automation('c')),
    saveAutomation('b', () => undefined),
  ];
  await home.pass(10_000);
  await Promise.all(changes);
  expect(saved).toEqual(['a off, b on', 'a off, b on, c on', 'a off, c on']);
  expect(stored()).toEqual(['a', 'c']);
});

test('what the cloud refuses is not stored, and keeps nothing behind it', async () => {
  save.mockRejectedValueOnce(new Error('refused'));
  const refused = switchOff('a');
  const accepted = switchOff('b');
  await expect(refused).rejects.toThrow('refused');
  await accepted;
  expect(saved).toEqual(['a off, b on', 'a on, b off']);
  expect(home.store.getState().automations).toMatchObject({
    a: { isEnabled: true },
    b: { isEnabled: false },
  });
});

test('keeps what the cloud alone knows of, and saves nothing when that cannot be read', async () => {
  const read = vi.mocked(cloudService.syncDataFromCloud).mockRejectedValueOnce(new Error('offline'));
  await expect(switchOff('a')).rejects.toThrow('offline');
  expect(saved).toEqual([]);
  read.mockResolvedValue({ configuration: {}, automations: [automation('new'), automation('a')] });
  await switchOff('a');
  expect(saved).toEqual(['new on, a off']);
});
