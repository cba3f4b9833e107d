/*
 * Checks that removing a lamp clears it from every place that refers to it: connections, rooms,
 * groups, schedules, automations and the cloud. Each test starts with a home that has the lamps
 * "old" and "other" and a cloud that accepts every list of automations. `removeOldLamp` removes
 * the first lamp and waits for the work in the background, and the tests then look at the stores,
 * at what the lamp received and at what was sent to the cloud.
 */
import { beforeEach, describe, expect, it, type MockInstance, vi } from 'vitest';
import { AutomationService } from '#/communication/cloud/api/automationService';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { deleteDeviceSagas } from '#/communication/cloud/devices/deleteDeviceSagas';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { roomActions } from '#/devices/roomsSlice';
import type { Automation } from '#/devices/schedules/automation';
import { automationActions, getAutomations } from '#/devices/schedules/automationsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { createRoom, createWhiteLamp } from '#/devices/testing/records';
import { removeDevice } from './removeDevice';
import { openTestHome, type TestDevice, type TestHome } from './testing/openTestHome';
import { createTeaTimer, createWakeupRoutine } from './testing/schedules';

// What becomes of the tasks in routines and timers is tested in `schedulesAfterRemoval.test.ts`.

let home: TestHome;
let oldLamp: TestDevice;
let saveInCloud: MockInstance<typeof AutomationService.saveAutomation>;
beforeEach(() => {
  home = openTestHome();
  oldLamp = home.addDevice('old', { cloudDeviceId: 'cloud-old' });
  home.addDevice('other');
  // Replaces the request to the cloud. The calls are recorded, and a test can make them fail
  // instead.
  saveInCloud = vi.spyOn(AutomationService, 'saveAutomation').mockResolvedValue(undefined);
});

async function removeOldLamp(): Promise<void> {
  removeDevice(home.record('old'));
  // `removeDevice` returns while the automations are still being saved. Without this wait, the
  // tests would look too early.
  await home.untilAnswered();
}

describe('a removed lamp', () => {
  // One group keeps a lamp after the removal and the other becomes empty, so both outcomes are
  // covered.
  beforeEach(() => {
    const lamps = [createWhiteLamp('old'), createWhiteLamp('other')];
    home.store.dispatch(roomActions.addRoom(createRoom('hall', lamps)));
    addGroup('both', ['old', 'other']);
    addGroup('only-old', ['old']);
  });

  it('is reset and disconnected if it is connected at home', async () => {
    await removeOldLamp();

    // The whole list is compared, so any further message to the lamp would fail the test.
    expect(oldLamp.received).toEqual([{ type: 'factory_reset' }]);
    expect(useConnectionStore.getState().connections).not.toHaveProperty('old');
  });

  // In the cloud, the lamp may belong to somebody else by now.
  it('is not reset if it is connected through the cloud', async () => {
    home.setConnection('old', { type: 'cloud' });

    await removeOldLamp();

    expect(oldLamp.received).toEqual([]);
    expect(home.store.getState().devices).not.toHaveProperty('old');
  });

  it('is deleted from the user’s account in the cloud', async () => {
    // `removeDevice` doesn't call the cloud's deletion itself. The sagas have to run before the
    // removal to take part in it.
    home.store.runSaga(deleteDeviceSagas);
    const deleteInCloud = vi.spyOn(cloudService, 'deleteDevice').mockResolvedValue(200);

    await removeOldLamp();

    expect(deleteInCloud).toHaveBeenCalledExactlyOnceWith('token', 'cloud-old');
  });

  it('disappears even if a stored routine is damaged', async () => {
    // Searching these tasks for the lamp throws an error in the middle of the removal. The cast is
    // needed because the type doesn't allow a routine without tasks.
    const tasks = undefined as never;
    home.store.dispatch(routineActions.addRoutine(createWakeupRoutine([], { tasks })));

    await removeOldLamp();

    expect(home.store.getState().devices).not.toHaveProperty('old');
  });

  it('leaves its room', async () => {
    await removeOldLamp();

    expect(home.store.getState().rooms.list).toMatchObject([
      { id: 'hall', devices: [createWhiteLamp('other')] },
    ]);
  });

  it('leaves its groups, and a group without lamps is removed', async () => {
    await removeOldLamp();

    // Lists must have the same length to match, so a leftover "only-old" would fail here.
    expect(home.store.getState().deviceGroups.list).toMatchObject([
      { id: 'both', devices: [createWhiteLamp('other')] },
    ]);
  });

  it('is mentioned nowhere in the app any more', async () => {
    // The lamp has to be mentioned everywhere first, or its absence afterwards would prove
    // nothing.
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'old', state: { status: 'on' } });
    home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['old', 'other'])));
    home.store.dispatch(timerActions.addTimer(createTeaTimer(['old', 'other'])));
    // One automation has the lamp in an action and the next one has it in a trigger, because the
    // two are cleaned up in different ways.
    addAutomation('switches-old', { triggeredBy: ['other'], switches: ['old'] });
    addAutomation('triggered-by-old', { triggeredBy: ['old'], switches: ['other'] });

    await removeOldLamp();

    // The sync's record of the removal stays, because it keeps other phones from undoing the removal.
    const { settingsSync: _, ...slices } = home.store.getState();
    // The device states live in a store of their own outside Redux, so they are added by hand.
    const parts = { ...slices, deviceStateStore: useDeviceStateStore.getState() };
    // The quotes make the search match only the exact id, as a value or as a key. Names such as
    // "switches-old" don't count. The test then prints the names of the parts that still contain
    // the lamp.
    const partsWithOldLamp = Object.entries(parts).flatMap(([name, part]) =>
      JSON.stringify(part).includes('"old"') ? name : [],
    );
    expect(partsWithOldLamp).toEqual([]);
  });
});

// The cloud runs the automations, so the app only changes them if the cloud accepts the new list.
describe('when a lamp is removed,', () => {
  it('automations that only switch this lamp are removed, and all others stay without it', async () => {
    // The three cases are an automation that loses its only lamp, one that loses a trigger and one
    // of two switched lamps, and one that never had the lamp.
    addAutomation('only-old', { triggeredBy: ['other'], switches: ['old'] });
    const alsoOld = addAutomation('also-old', { triggeredBy: ['old'], switches: ['old', 'other'] });
    const unrelated = addAutomation('unrelated', { triggeredBy: ['other'], switches: ['other'] });

    await removeOldLamp();

    // The trigger itself stays, with an empty list of lamps. The unrelated automation causes no
    // request, so two lists are expected for three automations.
    const withoutOld = createAutomation('also-old', { triggeredBy: [], switches: ['other'] });
    // The cloud gets the whole list after each change.
    expect(saveInCloud.mock.calls.map(([, { automations }]) => automations)).toEqual([
      [alsoOld, unrelated],
      [withoutOld, unrelated],
    ]);
    expect(readAutomations()).toEqual([withoutOld, unrelated]);
  });

  it('the automations stay if the cloud can’t be reached', async () => {
    const automation = addAutomation('automation', { triggeredBy: ['other'], switches: ['old'] });
    // Overrides the default from `beforeEach`, so each attempt to save is refused.
    saveInCloud.mockRejectedValue(new Error('offline'));

    await removeOldLamp();

    // The lamp goes at once and doesn't wait for the cloud. Only the automation keeps its old
    // content.
    expect(home.store.getState().devices).not.toHaveProperty('old');
    expect(readAutomations()).toEqual([automation]);
  });
});

function addGroup(id: string, lamps: string[]): void {
  const devices = lamps.map((lamp) => createWhiteLamp(lamp));
  home.store.dispatch(deviceGroupActions.addDeviceGroup({ id, name: id, type: 'group', devices }));
}

interface LampIds {
  triggeredBy: string[];
  switches: string[];
}

/** Returns an automation that switches some lamps on after other lamps were switched on. */
function createAutomation(id: string, { triggeredBy, switches }: LampIds): Automation {
  // Trigger and action share this object, so both stand for a light that is switched on.
  const service = { deviceType: 'light', state: { status: 'on' as const } };
  const toLamps = (ids: string[]) => ids.map((lamp) => createWhiteLamp(lamp));
  return {
    id,
    name: id,
    isEnabled: true,
    triggers: [{ name: '', device: { entityInfo: toLamps(triggeredBy), service } }],
    actions: [{ name: '', entityInfo: toLamps(switches), service }],
    conditions: [],
  };
}

function addAutomation(id: string, lamps: LampIds): Automation {
  const automation = createAutomation(id, lamps);
  home.store.dispatch(automationActions.addAutomation(automation));
  // Returned so that tests can compare the stored or sent automation with it.
  return automation;
}

/**
 * Reads the state anew at each call, so it shows the result of the removal.
 */
const readAutomations = () => getAutomations(home.store.getState());
