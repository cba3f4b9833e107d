import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { cloudService } from '#/communication/cloud/api/cloudService';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { saveAutomation } from './saveAutomation';
import { openTestHome, type TestHome } from './testing/openTestHome';

let home: TestHome;
/** The lists that were sent to the cloud, such as "porch on, hall off". */
let sentLists: string[];
/** Resolves when the cloud accepts a list. */
const acceptList = vi.fn<() => Promise<void>>();
beforeEach(() => {
  home = openTestHome();
  sentLists = [];
  acceptList.mockReset().mockResolvedValue(undefined);
  vi.spyOn(AutomationService, 'saveAutomation').mockImplementation(async (_token, { automations }) => {
    sentLists.push(describeList(automations));
    await acceptList();
  });
  home.store.dispatch(automationActions.addAutomation(createAutomation('porch')));
  home.store.dispatch(automationActions.addAutomation(createAutomation('hall')));
});
afterEach(() => home.close());

const getStored = () => describeList(Object.values(home.store.getState().automations));

it('simultaneous changes wait for each other, and the last list has them all', async () => {
  acceptList.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 3000)));
  const changes = [switchOff('porch'), add('garage'), remove('hall')];
  await home.pass(10_000);
  await Promise.all(changes);

  expect(sentLists).toEqual(['porch off, hall on', 'porch off, hall on, garage on', 'porch off, garage on']);
  expect(getStored()).toBe('porch off, garage on');
});

it('a change that the cloud refuses is not stored, and doesn’t block the next one', async () => {
  acceptList.mockRejectedValueOnce(new Error('refused'));
  const refused = switchOff('porch');
  const accepted = switchOff('hall');
  await expect(refused).rejects.toThrow('refused');
  await accepted;

  expect(sentLists).toEqual(['porch off, hall on', 'porch on, hall off']);
  expect(getStored()).toBe('porch on, hall off');
});

it('nothing is sent if the cloud’s list can’t be read first', async () => {
  vi.mocked(cloudService.syncDataFromCloud).mockRejectedValueOnce(new Error('offline'));
  await expect(switchOff('porch')).rejects.toThrow('offline');
  expect(sentLists).toEqual([]);
});

it('keeps an automation that was just created on another phone', async () => {
  const automations = [createAutomation('garden'), createAutomation('porch')];
  vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {}, automations });
  await switchOff('porch');
  expect(sentLists).toEqual(['garden on, porch off']);
});

function createAutomation(id: string): Automation {
  return { id, name: id, isEnabled: true, triggers: [], actions: [], conditions: [] };
}

function describeList(automations: readonly Automation[]): string {
  return automations.map(({ id, isEnabled }) => `${id} ${isEnabled ? 'on' : 'off'}`).join(', ');
}

const add = (id: string) => saveAutomation(id, () => createAutomation(id));
const remove = (id: string) => saveAutomation(id, () => undefined);
const switchOff = (id: string) => saveAutomation(id, (stored) => stored && { ...stored, isEnabled: false });
