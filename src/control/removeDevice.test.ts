import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { ProductIds } from '#/core/productIds';
import { deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { roomActions } from '#/devices/roomsSlice';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { removeDevice } from './removeDevice';
import { openTestHome, type TestHome } from './testing/openTestHome';
import { lampTask, wakeup } from './testing/schedules';

let home: TestHome;
const saved: Automation[][] = [];
beforeEach(() => {
  home = openTestHome();
  saved.length = 0;
  vi.spyOn(AutomationService, 'saveAutomation').mockImplementation(async (_token, { automations }) => {
    saved.push(automations);
  });
});
afterEach(() => home.close());

const lamp = (localDeviceId: string) => ({ localDeviceId, productId: ProductIds.E27 });
const service = { deviceType: 'light', state: { status: 'on' as const } };

function addAutomation(id: string, actors: string[], trigger?: string) {
  const automation: Automation = {
    id,
    name: id,
    isEnabled: true,
    triggers: trigger ? [{ name: '', device: { entityInfo: [lamp(trigger)], service } }] : [],
    actions: actors.map((actor) => ({ name: '', entityInfo: [lamp(actor)], service })),
    conditions: [],
  };
  home.store.dispatch(automationActions.addAutomation(automation));
}

test('resets a lamp at home, and removes it from everything that refers to it', async () => {
  const { dispatch, getState } = home.store;
  const client = home.addDevice('old', { name: 'Old' });
  home.addDevice('other', { name: 'Other' });
  const devices = [lamp('old'), lamp('other')];
  dispatch(roomActions.addRoom({ id: 'r', name: 'Hall', icon: '', type: 'room', devices }));
  dispatch(deviceGroupActions.addDeviceGroup({ id: 'both', name: '', type: 'group', devices }));
  dispatch(
    deviceGroupActions.addDeviceGroup({ id: 'alone', name: '', type: 'group', devices: [lamp('old')] }),
  );
  dispatch(routineActions.addRoutine(wakeup(['old', 'other'])));
  dispatch(routineActions.addRoutine(wakeup(['old'], { id: 202 })));
  const tasks = [lampTask(['old']), lampTask(['other'])];
  dispatch(timerActions.addTimer({ id: 1, name: '', duration: 1, tasks }));
  addAutomation('acts alone', ['old']);
  addAutomation('triggers', ['other'], 'old');
  addAutomation('has no part', ['other'], 'other');
  useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'old', state: { status: 'on' } });

  removeDevice(home.record('old'));
  await home.pass(100);

  expect(client.received).toEqual([{ type: 'factory_reset' }]);
  expect(useConnectionStore.getState().connections).not.toHaveProperty('old');
  // `settingsSync` keeps the time of the removal, so that no other phone brings the lamp back.
  const { settingsSync: _, ...state } = getState();
  expect(JSON.stringify([state, useDeviceStateStore.getState()])).not.toContain('"old"');
  expect(state.deviceGroups.list.map(({ id }) => id)).toEqual(['both']);
  expect(Object.keys(state.routines)).toEqual(['201']);
  expect(state.routines[201]?.tasks[0]).toMatchObject({ devices: ['other'], name: 'Other' });
  expect(state.timers[1]?.tasks.map((task) => task.devices)).toEqual([[], ['other']]);
  expect(saved.map((list) => list.map(({ id }) => id))).toEqual([
    ['triggers', 'has no part'],
    ['triggers', 'has no part'],
  ]);
  expect(saved[1]).toEqual(Object.values(state.automations));
});

test('renames a task after its rooms and the remaining devices, in the task’s order', () => {
  const { dispatch, getState } = home.store;
  for (const id of ['a', 'old', 'z']) home.addDevice(id, { name: id.toUpperCase() });
  dispatch(roomActions.addRoom({ id: 'r', name: 'Hall', icon: '', type: 'room', devices: [lamp('old')] }));
  const tasks = [['z', 'old', 'a'], ['old']].map((devices) => ({ ...lampTask(devices), rooms: ['r'] }));
  dispatch(routineActions.addRoutine(wakeup([], { tasks })));
  removeDevice(home.record('old'));
  expect(getState().routines[201]?.tasks.map(({ name }) => name)).toEqual(['Hall, Z, A', 'Hall']);
});

test('sends no reset through the cloud, and keeps an automation if the cloud can’t be reached', async () => {
  const client = home.addDevice('far');
  home.connect(client, { type: 'cloud' });
  addAutomation('a', ['far']);
  vi.mocked(AutomationService.saveAutomation).mockRejectedValue(new Error('offline'));
  removeDevice(home.record('far'));
  await home.pass(100);
  expect(client.received).toEqual([]);
  expect(home.store.getState().devices).toEqual({});
  expect(home.store.getState().automations).toHaveProperty('a');
});
