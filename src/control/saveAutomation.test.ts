import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { cloudService } from '#/communication/cloud/api/cloudService';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { saveAutomation } from './saveAutomation';
import { openTestHome, type TestHome } from './testing/openTestHome';

// Automations run in the cloud, which accepts only the whole list. So the app reads the cloud's list, changes it, and
// sends it back.

let home: TestHome;
/** The lists that the app has sent, such as "porch on, hall off". */
let sentLists: string[];
/** Resolves when the cloud has stored a list. Rejects if it refuses the list. */
const storeList = vi.fn<() => Promise<void>>();
beforeEach(() => {
  home = openTestHome();
  sentLists = [];
  storeList.mockReset().mockResolvedValue(undefined);
  vi.spyOn(AutomationService, 'saveAutomation').mockImplementation(async (_token, { automations }) => {
    sentLists.push(describeList(automations));
    await storeList();
  });
  home.store.dispatch(automationActions.addAutomation(createAutomation('porch')));
  home.store.dispatch(automationActions.addAutomation(createAutomation('hall')));
  letCloudHave(() => Object.values(home.store.getState().automations)); // the same list as the app
});
afterEach(() => home.close());

const switchOff = (id: string) => saveAutomation(id, (stored) => stored && { ...stored, isEnabled: false });
const add = (id: string) => saveAutomation(id, () => createAutomation(id));
const remove = (id: string) => saveAutomation(id, () => undefined);

const getListInApp = () => describeList(Object.values(home.store.getState().automations));

it('simultaneous changes wait for each other, so that each list contains the changes before', async () => {
  storeList.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 3000)));
  const changes = [switchOff('porch'), add('garage'), remove('hall')];
  await home.pass(10_000);
  await Promise.all(changes);

  expect(sentLists).toEqual([
    'porch off, hall on',
    'porch off, hall on, garage on',
    'porch off, garage on', // without the hall
  ]);
  expect(getListInApp()).toBe('porch off, garage on');
});

it('a change that the cloud refuses is dropped, and doesn’t block the next one', async () => {
  storeList.mockRejectedValueOnce(new Error('refused'));
  const refused = switchOff('porch');
  const accepted = switchOff('hall');
  await expect(refused).rejects.toThrow('refused');
  await accepted;

  expect(sentLists).toEqual(['porch off, hall on', 'porch on, hall off']);
  expect(getListInApp()).toBe('porch on, hall off');
});

it('nothing is sent if the cloud’s list can’t be read first', async () => {
  vi.spyOn(cloudService, 'syncDataFromCloud').mockRejectedValue(new Error('offline'));
  await expect(switchOff('porch')).rejects.toThrow('offline');
  expect(sentLists).toEqual([]);
});

it('a change keeps what other phones have changed in the cloud’s list', async () => {
  // Another phone has added the garden and removed the hall.
  letCloudHave(() => [createAutomation('garden'), createAutomation('porch')]);

  await switchOff('porch');

  expect(sentLists).toEqual(['garden on, porch off']);
});

function letCloudHave(getList: () => Automation[]): void {
  vi.spyOn(cloudService, 'syncDataFromCloud').mockImplementation(async () => ({
    configuration: {},
    automations: getList(),
  }));
}

function createAutomation(id: string): Automation {
  return { id, name: id, isEnabled: true, triggers: [], actions: [], conditions: [] };
}

function describeList(automations: readonly Automation[]): string {
  return automations.map(({ id, isEnabled }) => `${id} ${isEnabled ? 'on' : 'off'}`).join(', ');
}
