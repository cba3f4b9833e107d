import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { applyCloudSettings, applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createTeaTimer, teaTimerCommands } from '../testing/schedules';
import { scheduleConflictSagas } from './scheduleConflictSagas';
import { queueCheck } from './slotQueue';
import { changeWithoutSaving } from './testing/userRoutines';
import { applyDerivedChange, timerCommands } from './timerCommands';

// Lamps count down timers themselves. Each phone sends its timers to the lamps, and reports them to the other phones. A
// phone that finds an unknown timer on a lamp deletes it there, even if another phone has just started it. When the app
// learns of such a mistake, it starts the timer again for the seconds that are left.
//
// `applyReceivedSettings` stands for a report of another phone, and `applyCloudSettings` for what the cloud returns.
//
// All tests use a tea timer of 300 seconds, which lamps store in slot 5.

const stoppedTea = createTeaTimer(['hall', 'attic'], { id: 5 });

let home: TestHome;
let hallLamp: TestDevice;
let atticLamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  home.startRoutineWorker();
  home.store.runSaga(scheduleConflictSagas);
  hallLamp = home.addDevice('hall');
  atticLamp = home.addDevice('attic');
  home.store.dispatch(timerActions.addTimer(stoppedTea));
});
afterEach(() => home.close());

/** Starts the tea timer on lamps. Returns its new record, which the app doesn't have yet. */
function startTeaOn(...lamps: TestDevice[]): Timer {
  for (const lamp of lamps) lamp.fillSlot(5, teaTimerCommands(300));
  const savedDevices = lamps.map(({ device }) => device.localDeviceId);
  return { ...stoppedTea, runningUntil: Date.now() + 300_000, savedDevices };
}

/** Returns what another phone reports after it has started or stopped the tea timer, by default just now. */
const reportOf = (tea: Timer, { at = Date.now() } = {}) => ({
  timers: [tea],
  configuration: { times: { timers: { 5: { parts: { 'runningUntil+savedDevices': at } } } } },
});

describe('a timer of another phone that the app has deleted from a lamp by mistake', () => {
  /** Lets the app find the timer on the lamp in the hall before it learns of the start, which takes five seconds. */
  async function deleteUnknownTimer(): Promise<void> {
    queueCheck('hall', 5);
    await home.pass(5000);
    expect(hallLamp.stored).toEqual({});
  }

  it('is started there again when the app learns of the start', async () => {
    const runningTea = startTeaOn(hallLamp, atticLamp);
    const start = reportOf(runningTea);
    await deleteUnknownTimer();

    applyReceivedSettings(start);
    await home.untilAnswered();

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(300 - 5) });
    expect(atticLamp.stored).toEqual({ 5: teaTimerCommands(300) });
  });

  // The app only looks for mistakes that it has made since the start.
  it('is started again even if the other phone’s clock is a second fast', async () => {
    const runningTea = startTeaOn(hallLamp);
    const start = reportOf(runningTea, { at: Date.now() + 1000 });
    await deleteUnknownTimer();

    applyReceivedSettings(start);
    await home.untilAnswered();

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(300 - 5) });
  });

  it('isn’t started again while the user is stopping it, even if another lamp is slow to stop', async () => {
    const runningTea = startTeaOn(hallLamp, atticLamp);
    const start = reportOf(runningTea);
    await deleteUnknownTimer();
    applyReceivedSettings(start);
    await home.pass(1); // The app has sent its first commands, but no lamp has answered.

    atticLamp.ignore();
    timerCommands.deleteTimerFromDevice(runningTea).catch(() => {}); // fails because of the lamp in the attic
    await home.untilUpdated();

    expect(hallLamp.stored).toEqual({});
  });

  describe('and started again,', () => {
    beforeEach(async () => {
      const runningTea = startTeaOn(hallLamp);
      const start = reportOf(runningTea);
      await deleteUnknownTimer();
      applyReceivedSettings(start);
      await home.untilAnswered();
      expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(300 - 5) });
    });

    it('is deleted if the other phone stops it', async () => {
      applyReceivedSettings(reportOf(stoppedTea));
      await home.untilUpdated();

      expect(hallLamp.stored).toEqual({});
    });

    it('is only deleted once, even if it changes after that', async () => {
      applyReceivedSettings(reportOf(stoppedTea));
      await home.untilUpdated();
      hallLamp.takeCommands();

      home.store.dispatch(timerActions.updateTimer({ ...stoppedTea, name: 'Green tea' }));
      await home.untilUpdated();

      expect(hallLamp.takeCommands()).toEqual([]);
    });
  });

  it('still switches the lamp on at its end, even if the lamp is slightly late', async () => {
    const runningTea = startTeaOn(hallLamp);
    const start = reportOf(runningTea);
    await deleteUnknownTimer();
    await home.pass(400); // 294.6 seconds are left now, but the app can only send whole seconds.
    applyReceivedSettings(start);

    await home.pass(runningTea.runningUntil! - Date.now());
    applyDerivedChange(5, { runningUntil: 0, savedDevices: [] }); // as the app does when a timer has ended
    expect(hallLamp.executed).toEqual([]);

    await home.pass(1000);
    expect(hallLamp.executed).toContain('s 1');
  });
});

describe('a new timer that another phone has deleted from its lamp, because only this phone knows it,', () => {
  const noTimers = { routines: [], timers: [] };
  beforeEach(() => {
    home.store.dispatch(timerActions.deleteTimer(5));
    const runningTea = startTeaOn(hallLamp);
    changeWithoutSaving(() => home.store.dispatch(timerActions.addTimer(runningTea)));
    hallLamp.clearSlot(5);
  });

  it('is started again', async () => {
    await home.pass(10_000);
    applyReceivedSettings(noTimers);
    await home.untilAnswered();

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(300 - 10) });
  });

  it('is started again when the lamp is back, if the app can’t reach the lamp', async () => {
    home.setConnection('hall', { status: 'offline' });
    applyReceivedSettings(noTimers);
    await home.pass(120_000);
    expect(hallLamp.stored).toEqual({});

    home.setConnection('hall');
    await home.untilAnswered();

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(300 - 120) });
  });
});

describe('a timer that the user has started on this phone', () => {
  let runningTea: Timer;
  beforeEach(() => {
    runningTea = startTeaOn(hallLamp);
    changeWithoutSaving(() => home.store.dispatch(timerActions.updateTimer(runningTea)));
  });

  it('is started again if another phone has deleted it from its lamp, and the cloud lacks the start', async () => {
    hallLamp.clearSlot(5);
    await home.pass(20_000); // After 15 seconds, the start can no longer be on its way to the cloud.
    expect(hallLamp.stored).toEqual({});

    applyCloudSettings({ timers: [stoppedTea] });
    await home.untilAnswered();

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(300 - 20) });
  });

  it('is deleted from its lamp when another phone removes it', async () => {
    const UNKNOWN_CREATION_TIME = 0;
    const times = { timers: { 5: { removed: { [UNKNOWN_CREATION_TIME]: Date.now() } } } };

    // The other phone doesn't know of the start yet, so it sends nothing to the lamp.
    applyReceivedSettings({ timers: [], configuration: { times } });
    await home.untilUpdated();

    expect(hallLamp.stored).toEqual({});
  });

  it('keeps running if another phone stops it and at once starts it again', async () => {
    const stop = reportOf(stoppedTea);
    const newRun = startTeaOn(hallLamp);
    const newStart = reportOf(newRun, { at: Date.now() + 1 });

    home.replaceSettingsInCloud(newStart);
    applyReceivedSettings(stop); // The report of the new start is still on its way.
    await home.untilUpdated();

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(300) });
  });
});

it('a timer that another phone has deleted from its lamp stays deleted if the cloud only lacks its new name', async () => {
  const runningTea = startTeaOn(hallLamp);
  home.store.dispatch(timerActions.updateTimer(runningTea));
  changeWithoutSaving(() =>
    home.store.dispatch(timerActions.updateTimer({ ...runningTea, name: 'Green tea' })),
  );
  hallLamp.clearSlot(5);
  await home.pass(20_000); // After 15 seconds, the name can no longer be on its way to the cloud.

  applyCloudSettings({ timers: [runningTea] });
  await home.untilUpdated();

  expect(hallLamp.stored).toEqual({});
});

// If two phones start new timers with the same number, the second one replaces the first one on their lamps. The app
// then gives its own timer another number, so that both can run.
describe('a timer whose number has changed from 5 to 6', () => {
  it('is started again in its new slot, together with the other phone’s timer in the old one', async () => {
    const eggs = createTeaTimer(['hall'], { runningUntil: Date.now() + 600_000, savedDevices: ['hall'] });
    const runningTea = startTeaOn(hallLamp, atticLamp); // In the hall, the tea has replaced the eggs.

    home.store.dispatch(timerActions.setTimers({ 5: eggs, 6: { ...runningTea, id: 6 } }));
    home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 5, to: 6 }));
    await home.untilAnswered();

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(600), 6: teaTimerCommands(300) });
    expect(atticLamp.stored).toEqual({ 6: teaTimerCommands(300) });
  });

  it('can be stopped before its lamp has got the new number', async () => {
    const runningTea = startTeaOn(hallLamp);
    home.breakCloud(); // The app has to read the cloud first.
    home.store.dispatch(timerActions.setTimers({ 6: { ...runningTea, id: 6 } }));
    home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 5, to: 6 }));
    await home.untilUpdated();

    home.store.dispatch(timerActions.updateTimer({ ...stoppedTea, id: 6 }));
    home.replaceSettingsInCloud({});
    await home.pass(10_000);

    expect(hallLamp.stored).toEqual({});
  });
});
