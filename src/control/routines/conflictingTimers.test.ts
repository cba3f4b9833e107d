import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import type { SettingsPart } from '#/communication/cloud/document/settingsDocument';
import { applyCloudSettings, applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { scheduleChangedSignal, scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { connectionTimeouts } from '#/communication/connectionTimeouts';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createTeaTimer, teaTimerCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { scheduleConflictSagas } from './scheduleConflictSagas';
import { clearSlot } from './slotCommands';
import { queueCheck } from './slotQueue';
import { noteUnsavedChange } from './testing/noteUnsavedChange';
import { applyDerivedChange, timerCommands } from './timerCommands';

// Two phones can start or stop a timer at the same time, and both send their change to the lamps. Once a phone has
// merged the two changes, it corrects the lamps. Lamps store a timer in the slot with its number, which is 5 for the tea
// timer, and count the seconds that are left.

let home: TestHome;
let lamp: TestDevice;
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  home.store.runSaga(scheduleConflictSagas);
  worker = new RoutineQueueWorker();
  lamp = home.addDevice('lamp');
});
afterEach(() => {
  worker.stop();
  home.close();
  forgetWaitingChanges();
});

/** Ends the app's wait for changes that it couldn't save. Otherwise, it would end in the next test. */
function forgetWaitingChanges() {
  const { close } = openTestHome();
  applyCloudSettings({ timers: [] });
  close();
}

const FIVE_MINUTES = 300;
const stoppedTimer = createTeaTimer(['lamp']);

/** Returns the timer as it is while it is running on all its lamps. */
const start = (timer: Timer, seconds = FIVE_MINUTES): Timer => ({
  ...timer,
  runningUntil: Date.now() + 1000 * seconds,
  savedDevices: timer.tasks.flatMap(({ devices }) => devices),
});

const storeInApp = (...timers: Timer[]) =>
  home.store.dispatch(timerActions.setTimers(Object.fromEntries(timers.map((timer) => [timer.id, timer]))));

/** The part of a timer that changes when it is started or stopped. Each part has its own change time. */
const RUN = 'runningUntil+savedDevices';

describe('if this phone’s timer gets a new number, because another phone’s has the same,', () => {
  const [OLD, NEW] = [1, 2];
  const reportNewNumber = () =>
    home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: OLD, to: NEW }));

  it('both timers still end on time', async () => {
    const ownLamp = home.addDevice('own');
    const sharedLamp = home.addDevice('shared');
    const ownTimer = start(createTeaTimer(['own', 'shared'], { id: NEW }), 100);
    const othersTimer = start(createTeaTimer(['shared'], { id: OLD }), 200);
    storeInApp(ownTimer, othersTimer);
    // Both lamps still have this phone's timer under its old number.
    ownLamp.fillSlot(OLD, teaTimerCommands(100));
    sharedLamp.fillSlot(OLD, teaTimerCommands(100));

    reportNewNumber();
    await home.pass(100);

    expect(ownLamp.stored).toEqual({ [NEW]: teaTimerCommands(100) });
    expect(sharedLamp.stored).toEqual({ [OLD]: teaTimerCommands(200), [NEW]: teaTimerCommands(100) });
  });

  it('this phone’s timer can be stopped before its lamp has the new number', async () => {
    const ownTimer = createTeaTimer(['lamp'], { id: NEW });
    lamp.fillSlot(OLD, teaTimerCommands());
    storeInApp(start(ownTimer));
    vi.mocked(cloudService.syncDataFromCloud).mockRejectedValueOnce(new Error('offline')); // delays the move

    reportNewNumber();
    storeInApp({ ...ownTimer, runningUntil: 0, savedDevices: [] });
    await home.pass(10_000);

    expect(lamp.stored).toEqual({});
  });
});

it('a timer that another phone has started is restored if this phone deletes it by mistake', async () => {
  storeInApp(stoppedTimer);
  lamp.fillSlot(5, teaTimerCommands());
  const startedByOther = changeByOther(start(stoppedTimer), { secondsFromNow: 0 });
  queueCheck('lamp', 5); // the timer isn't running in this app yet, so it is deleted from the lamp
  await home.pass(10_000);
  expect(lamp.stored).toEqual({});

  vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {}, ...startedByOther });
  applyReceivedSettings(startedByOther);
  await home.pass(5000);

  expect(lamp.stored).toEqual({ 5: teaTimerCommands(FIVE_MINUTES - 10) });
});

describe('a timer that this phone has just deleted from one of its two lamps by mistake', () => {
  let otherLamp: TestDevice;
  beforeEach(() => {
    otherLamp = home.addDevice('other');
  });

  function deleteByMistake({ secondsLeft }: { secondsLeft: number }): Timer {
    const timer = start(createTeaTimer(['lamp', 'other']), secondsLeft);
    storeInApp(timer);
    void clearSlot('lamp', 5);
    // The message that another phone has started the timer arrives too late.
    home.store.dispatch(scheduleChangedSignal({ kind: 'timers', id: 5, changedAt: Date.now() }));
    return timer;
  }

  it('is restored', async () => {
    deleteByMistake({ secondsLeft: 20 });
    await home.pass(1000);
    expect(lamp.stored).toEqual({ 5: teaTimerCommands(20) });
  });

  it('is not restored while the user is stopping it, even if the other lamp is slow', async () => {
    const timer = deleteByMistake({ secondsLeft: 20 });
    otherLamp.ignore();
    await home.pass(1);
    const stopping = timerCommands.deleteTimerFromDevice(timer).catch(() => {});
    await home.pass(5000);
    expect(lamp.stored).toEqual({});

    await home.pass(connectionTimeouts.command);
    await stopping;
  });

  it('is deleted again if another phone was just stopping it', async () => {
    deleteByMistake({ secondsLeft: 20 });
    await home.pass(1000);
    expect(lamp.stored).toEqual({ 5: teaTimerCommands(20) }); // restored

    storeInApp(stoppedTimer); // as the other phone reports it
    await home.pass(5000);

    expect(lamp.stored).toEqual({});
  });

  it('still switches the lamp if it ends there a moment later than in the app', async () => {
    deleteByMistake({ secondsLeft: 19.6 }); // the lamp counts 20 seconds
    await home.pass(19_600);
    applyDerivedChange(5, { runningUntil: 0, savedDevices: [] }); // it is over in the app
    await home.pass(1000);
    expect(lamp.executed).toContain('s 1'); // switches on
  });
});

describe('a timer that was started on this phone, and a second later stopped on another', () => {
  beforeEach(() => {
    lamp.fillSlot(5, teaTimerCommands());
    storeInApp(start(stoppedTimer));
    noteUnsavedChange('timers', 5, { part: RUN });
  });

  it('is deleted from its lamp, even if the other phone has also removed it', async () => {
    const CREATED_AT = 0;
    const removedAt = Date.now() + 1000;
    const times = { removed: { [CREATED_AT]: removedAt } };
    applyReceivedSettings({ timers: [], configuration: { times: { timers: { 5: times } } } });
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
  });

  it('keeps running if the other phone has started it again in the meantime', async () => {
    const startedAgain = changeByOther(start(stoppedTimer), { secondsFromNow: 2 });
    vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {}, ...startedAgain });

    applyReceivedSettings(changeByOther(stoppedTimer, { secondsFromNow: 1 }));
    await home.pass(5000);

    expect(lamp.stored).toEqual({ 5: teaTimerCommands() });
  });
});

describe('a running timer that its lamp no longer has', () => {
  /** How many seconds this phone's last changes may take to reach the cloud. */
  const SETTLING = 15;

  it('is not restored if its start had reached the cloud', async () => {
    const timer = start(stoppedTimer);
    storeInApp({ ...timer, name: 'Green tea' });
    noteUnsavedChange('timers', 5, { part: 'name' });
    await home.pass(1000 * SETTLING);

    applyCloudSettings({ timers: [timer] });
    await home.pass(1000);

    expect(lamp.stored).toEqual({});
  });

  it('is restored if its start hadn’t reached the cloud yet', async () => {
    storeInApp(start(stoppedTimer));
    noteUnsavedChange('timers', 5, { part: RUN });
    await home.pass(1000 * SETTLING);

    applyCloudSettings({ timers: [stoppedTimer] });
    await home.pass(1000);

    expect(lamp.stored).toEqual({ 5: teaTimerCommands(FIVE_MINUTES - SETTLING) });
  });
});

/** Returns the cloud's settings after another phone has started or stopped a timer. */
function changeByOther(timer: Timer, { secondsFromNow }: { secondsFromNow: number }): SettingsPart {
  const parts = { [RUN]: Date.now() + 1000 * secondsFromNow };
  return { timers: [timer], configuration: { times: { timers: { [timer.id]: { parts } } } } };
}
