import { afterEach, beforeEach, expect, it } from 'vitest';
import { saveAutomation } from './saveAutomation';
import { createAutomation, openHomeWithAutomations } from './testing/openHomeWithAutomations';

// Automations run in the cloud, which accepts only the whole list. So for each change, the app reads the cloud's list,
// changes one automation, and sends the list back.

let home: ReturnType<typeof openHomeWithAutomations>;
beforeEach(() => {
  home = openHomeWithAutomations('porch', 'hall'); // both are switched on
});
afterEach(() => home.close());

const switchOff = (id: string) => saveAutomation(id, (stored) => stored && { ...stored, isEnabled: false });
const add = (id: string) => saveAutomation(id, () => createAutomation(id));
const remove = (id: string) => saveAutomation(id, () => undefined);

it('changes at the same time are sent one after the other, so that none undoes another', async () => {
  home.cloud.secondsToStore = 3;

  const changes = [switchOff('porch'), add('garage'), remove('hall')];
  await home.pass(10_000);
  await Promise.all(changes);

  expect(home.cloud.receivedLists).toEqual([
    'porch off, hall on',
    'porch off, hall on, garage on',
    'porch off, garage on',
  ]);
  expect(home.listInApp()).toBe('porch off, garage on');
});

it('a change that the cloud refuses is dropped, and does not block the next one', async () => {
  home.cloud.refuseNextList();

  const refused = switchOff('porch');
  const accepted = switchOff('hall');
  await expect(refused).rejects.toThrow('refused');
  await accepted;

  expect(home.cloud.receivedLists).toEqual(['porch off, hall on', 'porch on, hall off']);
  expect(home.listInApp()).toBe('porch on, hall off');
});

it('nothing is sent if the cloud’s list can’t be read first', async () => {
  home.cloud.isDown = true;

  await expect(switchOff('porch')).rejects.toThrow('the cloud is down');

  expect(home.cloud.receivedLists).toEqual([]);
});

it('a change keeps what another phone has changed', async () => {
  home.cloud.storeListOfOtherPhone('garden', 'porch'); // it has added the garden and removed the hall

  await switchOff('porch');

  expect(home.cloud.receivedLists).toEqual(['garden on, porch off']);
});
