import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { roomActions } from '#/devices/roomsSlice';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { removeDevice } from './removeDevice';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';
import { lampTask, wakeup } from './testing/schedules';

let home: TestHome;
let oldLamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  vi.spyOn(AutomationService, 'saveAutomation').mockResolvedValue(undefined);
  oldLamp = home.addDevice('old', { name: 'Old' });
  home.addDevice('other', { name: 'Other' });
});
afterEach(() => home.close());

async function removeOldLamp(): Promise<void> {
  removeDevice(home.record('old'));
  await home.pass(100);
}

describe('a removed lamp', () => {
  /** Everything that the app stores, apart from the times of removals, which keep other phones from undoing them. */
  function readState(): string {
    const { settingsSync: _, ...state } = home.store.getState();
    return JSON.stringify([state, useDeviceStateStore.getState()]);
  }
  afterEach(() => expect(readState()).not.toContain('"old"'));

  it('is reset and disconnected', async () => {
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'old', state: { status: 'on' } });

    await removeOldLamp();

    expect(oldLamp.received).toEqual([{ type: 'factory_reset' }]);
    expect(useConnectionStore.getState().connections).not.toHaveProperty('old');
  });

  it('leaves its room and its groups, and a group without lamps is removed', async () => {
    const { dispatch, getState } = home.store;
    const both = [createWhiteLamp('old'), createWhiteLamp('other')];
    dispatch(roomActions.addRoom({ id: 'hall', name: 'Hall', icon: '', type: 'room', devices: both }));
    dispatch(deviceGroupActions.addDeviceGroup({ id: 'both', name: '', type: 'group', devices: both }));
    const alone = [createWhiteLamp('old')];
    dispatch(deviceGroupActions.addDeviceGroup({ id: 'alone', name: '', type: 'group', devices: alone }));

    await removeOldLamp();

    const rest = [createWhiteLamp('other')];
    expect(getState().rooms.list).toMatchObject([{ id: 'hall', devices: rest }]);
    expect(getState().deviceGroups.list).toMatchObject([{ id: 'both', devices: rest }]);
  });

  it('leaves its routines, and a routine without lamps is removed', async () => {
    const { dispatch, getState } = home.store;
    dispatch(routineActions.addRoutine(wakeup(['old', 'other'], { id: 201 })));
    dispatch(routineActions.addRoutine(wakeup(['old'], { id: 202 })));

    await removeOldLamp();

    expect(getState().routines).toEqual({
      201: wakeup([], { id: 201, tasks: [{ ...lampTask(['other']), name: 'Other' }] }),
    });
  });

  it('leaves its timers, which keep their tasks', async () => {
    const { dispatch, getState } = home.store;
    const tasks = [lampTask(['old']), lampTask(['other'])];
    dispatch(timerActions.addTimer({ id: 1, name: '', duration: 1, tasks }));

    await removeOldLamp();

    expect(getState().timers[1]?.tasks).toEqual([lampTask([]), lampTask(['other'])]);
  });

  it('leaves its automations, and an automation that switches nothing else is removed', async () => {
    addAutomation({ id: 'switches-old', actor: 'old' });
    addAutomation({ id: 'triggered-by-old', actor: 'other', trigger: 'old' });
    addAutomation({ id: 'only-other', actor: 'other', trigger: 'other' });

    await removeOldLamp();

    const { automations } = home.store.getState();
    expect(Object.keys(automations)).toEqual(['triggered-by-old', 'only-other']);
    // The cloud got one list for each change. The first one already lacks the removed automation.
    const { calls } = vi.mocked(AutomationService.saveAutomation).mock;
    expect(calls.map(([, list]) => list.automations)).toEqual([
      [expect.objectContaining({ id: 'triggered-by-old' }), automations['only-other']],
      [automations['triggered-by-old'], automations['only-other']],
    ]);
  });
});

it('a task is named after its rooms, and then after its remaining lamps in their order', () => {
  const { dispatch, getState } = home.store;
  home.addDevice('first', { name: 'First' });
  const devices = [createWhiteLamp('old')];
  dispatch(roomActions.addRoom({ id: 'hall', name: 'Hall', icon: '', type: 'room', devices }));
  const mixed = { ...lampTask(['other', 'old', 'first']), rooms: ['hall'] };
  const onlyRoom = { ...lampTask(['old']), rooms: ['hall'] };
  dispatch(routineActions.addRoutine(wakeup([], { tasks: [mixed, onlyRoom] })));

  removeDevice(home.record('old'));

  expect(getState().routines[201]?.tasks).toMatchObject([{ name: 'Hall, Other, First' }, { name: 'Hall' }]);
});

it('a lamp that is connected through the cloud is not reset', async () => {
  home.connect(oldLamp, { type: 'cloud' });
  await removeOldLamp();
  expect(oldLamp.received).toEqual([]);
  expect(home.store.getState().devices).not.toHaveProperty('old');
});

it('a removed lamp stays in its automations if the cloud can’t be reached', async () => {
  addAutomation({ id: 'switches-old', actor: 'old' });
  vi.mocked(AutomationService.saveAutomation).mockRejectedValue(new Error('offline'));
  await removeOldLamp();
  expect(home.store.getState().devices).not.toHaveProperty('old');
  expect(home.store.getState().automations).toHaveProperty('switches-old');
});

/** Adds an automation that switches the lamp `actor` on, perhaps after the lamp `trigger` was switched on. */
function addAutomation({ id, actor, trigger }: { id: string; actor: string; trigger?: string }): void {
  const service = { deviceType: 'light', state: { status: 'on' as const } };
  const triggerDevice = trigger && { entityInfo: [createWhiteLamp(trigger)], service };
  const automation: Automation = {
    id,
    name: id,
    isEnabled: true,
    triggers: triggerDevice ? [{ name: '', device: triggerDevice }] : [],
    actions: [{ name: '', entityInfo: [createWhiteLamp(actor)], service }],
    conditions: [],
  };
  home.store.dispatch(automationActions.addAutomation(automation));
}
