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

test('simultaneous changes wait for each other, and the last list has them all', async () => {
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

test('a change that the cloud refuses is not stored, and doesn’t block the next one', async () => {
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

test('keeps automations that only the cloud has, and saves nothing if it can’t be read', async () => {
  const read = vi.mocked(cloudService.syncDataFromCloud).mockRejectedValueOnce(new Error('offline'));
  await expect(switchOff('a')).rejects.toThrow('offline');
  expect(saved).toEqual([]);
  read.mockResolvedValue({ configuration: {}, automations: [automation('new'), automation('a')] });
  await switchOff('a');
  expect(saved).toEqual(['new on, a off']);
});
