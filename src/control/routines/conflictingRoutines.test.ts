import { beforeEach, describe, expect, it, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { deviceActions } from '#/devices/devicesSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import type { TestDevice } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { scheduleConflictSagas } from './scheduleConflictSagas';
import { readQueue } from './slotQueue';
import { changeWithoutSaving } from './testing/changeWithoutSaving';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';
import { createRoutine, removeRoutine } from './testing/userRoutines';

// Each phone sends its routines to the lamp itself, and deletes routines that it doesn't know. If two phones disagree,
// the lamp may have got the wrong version, which the app then corrects. The lamp stores the routine in slot 201.
// `openRoutineHome.ts` explains how this phone learns of another phone's change.

const AT_6_30 = wakeupRoutineCommands('06:30');
const AT_9_30 = wakeupRoutineCommands('09:30');

let home: RoutineHome;
let lamp: TestDevice;
let routine: Routine;
beforeEach(async () => {
  home = openRoutineHome();
  home.store.runSaga(scheduleConflictSagas);
  lamp = home.addDevice('lamp');
  routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6 }));
  await home.untilAnswered();
  expect(lamp.stored).toEqual({ 201: AT_6_30 });
});

it('a lamp gets the new time of a routine from this phone if the phone that changed it can’t reach the lamp', async () => {
  applyReceivedSettings({ routines: [{ ...routine, hour: 9 }] });
  await home.untilUpdated();

  expect(lamp.stored).toEqual({ 201: AT_9_30 });
});

it('a lamp stores a routine under its new number if another phone has used the old one', async () => {
  const routineOfOtherPhone = createWakeupRoutine(['other-lamp'], { id: 201 });
  home.store.dispatch(routineActions.setRoutines({ 201: routineOfOtherPhone, 202: { ...routine, id: 202 } }));
  home.store.dispatch(scheduleMovedSignal({ kind: 'routines', from: 201, to: 202 }));
  await home.untilUpdated();

  expect(lamp.stored).toEqual({ 202: AT_6_30 });
});

it('a lamp loses a removed routine each time a phone that doesn’t know of the removal sends it again', async () => {
  vi.mocked(cloudService.syncDataToCloud).mockRejectedValue(new Error('offline')); // so the removal can't be saved
  changeWithoutSaving(() => removeRoutine(routine));
  await home.pass(15_000); // Usually, the cloud has got a removal by then.

  // The cloud still has the routine, so the other phone sends it.
  lamp.fillSlot(201, AT_6_30);
  home.replaceSettingsInCloud({ routines: [routine] });
  await homeSync.run();
  await home.untilUpdated();
  expect(lamp.stored).toEqual({});

  // The other phone sends the routine once more, just before the removal reaches the cloud after all.
  lamp.fillSlot(201, AT_6_30);
  home.replaceSettingsInCloud({ routines: [] });
  await homeSync.run();
  await home.untilUpdated();
  expect(lamp.stored).toEqual({});
});

it('a lamp loses a routine that was switched off on a phone whose clock is an hour fast', async () => {
  home.store.dispatch(routineActions.updateRoutine({ ...routine, isEnabled: false }));
  const queueOfThatPhone = {
    routinesRequireUpdate: [201],
    routinesRequireUpdateSince: Date.now() + 3_600_000,
  };
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', ...queueOfThatPhone }));
  await home.untilUpdated();

  expect(lamp.stored).toEqual({});
  expect(readQueue('lamp')).toEqual([]);
});

it('a lamp doesn’t get a routine back that another phone has removed', async () => {
  lamp.clearSlot(201);
  applyReceivedSettings({ routines: [], timers: [] });
  await home.untilUpdated();

  expect(lamp.stored).toEqual({});
});

describe('a new routine that another phone has deleted from the lamp, because that phone didn’t know it,', () => {
  beforeEach(async () => {
    changeWithoutSaving(() => createRoutine(createWakeupRoutine(['lamp'], { id: 202, hour: 9 })));
    await home.untilAnswered();
    expect(lamp.stored).toEqual({ 201: AT_6_30, 202: AT_9_30 });
    lamp.clearSlot(202);
  });

  it('is sent again', async () => {
    applyReceivedSettings({ routines: [routine], timers: [] });
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: AT_6_30, 202: AT_9_30 });
  });

  it('is sent again as soon as the lamp is back, if it was out of reach', async () => {
    home.setConnection('lamp', { status: 'unreachable' });
    applyReceivedSettings({ routines: [routine], timers: [] });
    await home.untilUpdated();
    expect(lamp.stored).toEqual({ 201: AT_6_30 });

    home.setConnection('lamp');
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: AT_6_30, 202: AT_9_30 });
  });
});
