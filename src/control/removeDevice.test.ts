import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { roomActions } from '#/devices/roomsSlice';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions } from '#/devices/schedules/automationsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { removeDevice } from './removeDevice';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';
import { lampTask, tea, wakeup } from './testing/schedules';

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
  await home.untilAnswered();
}

/** Checks that nothing in the app refers to the lamp any more. */
function expectNoTraceOfOldLamp(): void {
  // The sync's record of the removal stays, because it keeps other phones from undoing the removal.
  const { settingsSync: _, ...state } = home.store.getState();
  expect(JSON.stringify([state, useDeviceStateStore.getState()])).not.toContain('"old"');
}

describe('a removed lamp', () => {
  it('is reset and disconnected', async () => {
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'old', state: { status: 'on' } });

    await removeOldLamp();

    expect(oldLamp.received).toEqual([{ type: 'factory_reset' }]);
    expect(useConnectionStore.getState().connections).not.toHaveProperty('old');
    expectNoTraceOfOldLamp();
  });

  it('is not reset if it is connected through the cloud', async () => {
    home.connect(oldLamp, { type: 'cloud' });
    await removeOldLamp();
    expect(oldLamp.received).toEqual([]);
    expectNoTraceOfOldLamp();
  });

  it('leaves its room', async () => {
    addRoom('hall', ['old', 'other']);
    await removeOldLamp();
    expect(home.store.getState().rooms.list).toMatchObject([
      { id: 'hall', devices: [createWhiteLamp('other')] },
    ]);
    expectNoTraceOfOldLamp();
  });

  it('leaves its groups, and a group without lamps is removed', async () => {
    addGroup('both', ['old', 'other']);
    addGroup('only-old', ['old']);
    await removeOldLamp();
    expect(home.store.getState().deviceGroups.list).toMatchObject([
      { id: 'both', devices: [createWhiteLamp('other')] },
    ]);
    expectNoTraceOfOldLamp();
  });

  it('leaves its routines, and a routine without lamps is removed', async () => {
    home.store.dispatch(routineActions.addRoutine(wakeup(['old', 'other'], { id: 201 })));
    home.store.dispatch(routineActions.addRoutine(wakeup(['old'], { id: 202 })));

    await removeOldLamp();

    const onlyOther = { ...lampTask(['other']), name: 'Other' };
    expect(home.store.getState().routines).toEqual({ 201: wakeup([], { id: 201, tasks: [onlyOther] }) });
    expectNoTraceOfOldLamp();
  });

  it('leaves its timers, and a timer without lamps is removed', async () => {
    const twoTasks = [lampTask(['old']), lampTask(['other'])];
    const teaForBoth = tea([], { id: 5, tasks: twoTasks });
    const teaForOldLamp = tea(['old'], { id: 6 });
    home.store.dispatch(timerActions.addTimer(teaForBoth));
    home.store.dispatch(timerActions.addTimer(teaForOldLamp));

    await removeOldLamp();

    // A task without lamps stays, because the timer still has another task with a lamp.
    const tasks = [lampTask([]), lampTask(['other'])];
    expect(getTimers(home.store.getState())).toEqual([{ ...teaForBoth, tasks }]);
    expectNoTraceOfOldLamp();
  });
});

it('when a lamp is removed from a task, the task is named after its rooms and its other lamps', () => {
  home.addDevice('first', { name: 'First' });
  addRoom('Hall', ['old']);
  const roomAndLamps = { ...lampTask(['other', 'old', 'first']), rooms: ['Hall'] };
  const onlyRoom = { ...lampTask(['old']), rooms: ['Hall'] };
  home.store.dispatch(routineActions.addRoutine(wakeup([], { tasks: [roomAndLamps, onlyRoom] })));

  removeDevice(home.record('old'));

  expect(home.store.getState().routines[201]?.tasks).toMatchObject([
    { name: 'Hall, Other, First' },
    { name: 'Hall' },
  ]);
});

describe('when a lamp is removed,', () => {
  const getAutomations = () => home.store.getState().automations;
  beforeEach(() => {
    addAutomation('switches-old', { switches: 'old' });
    addAutomation('triggered-by-old', { switches: 'other', triggeredBy: 'old' });
    addAutomation('only-other', { switches: 'other', triggeredBy: 'other' });
  });

  it('it leaves its automations, and those that switch nothing else are removed', async () => {
    await removeOldLamp();
    expect(Object.keys(getAutomations())).toEqual(['triggered-by-old', 'only-other']);
    expectNoTraceOfOldLamp();
  });

  // The app changes one automation after the other.
  it('the cloud gets the list of automations after each change', async () => {
    const before = getAutomations();
    await removeOldLamp();
    const after = getAutomations();

    const { calls } = vi.mocked(AutomationService.saveAutomation).mock;
    expect(calls.map(([, { automations }]) => automations)).toEqual([
      [before['triggered-by-old'], before['only-other']], // the first change removed "switches-old"
      [after['triggered-by-old'], after['only-other']],
    ]);
  });

  it('its automations stay if the cloud can’t be reached', async () => {
    vi.mocked(AutomationService.saveAutomation).mockRejectedValue(new Error('offline'));
    await removeOldLamp();
    expect(home.store.getState().devices).not.toHaveProperty('old');
    expect(getAutomations()).toHaveProperty('switches-old');
  });
});

function addRoom(name: string, lamps: string[]): void {
  const devices = lamps.map((lamp) => createWhiteLamp(lamp));
  home.store.dispatch(roomActions.addRoom({ id: name, name, icon: '', type: 'room', devices }));
}

function addGroup(name: string, lamps: string[]): void {
  const devices = lamps.map((lamp) => createWhiteLamp(lamp));
  home.store.dispatch(deviceGroupActions.addDeviceGroup({ id: name, name, type: 'group', devices }));
}

/** Adds an automation that switches one lamp on, perhaps after another one was switched on. */
function addAutomation(id: string, lamps: { switches: string; triggeredBy?: string }): void {
  const service = { deviceType: 'light', state: { status: 'on' as const } };
  const actionOn = (lamp: string) => ({ entityInfo: [createWhiteLamp(lamp)], service });
  const automation: Automation = {
    id,
    name: id,
    isEnabled: true,
    triggers: lamps.triggeredBy ? [{ name: '', device: actionOn(lamps.triggeredBy) }] : [],
    actions: [{ name: '', ...actionOn(lamps.switches) }],
    conditions: [],
  };
  home.store.dispatch(automationActions.addAutomation(automation));
}
