import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { applyCloudSettings, applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createTeaTimer, teaTimerCommands } from '../testing/schedules';
import { scheduleConflictSagas } from './scheduleConflictSagas';
import { queueCheck } from './slotQueue';
import { changeWithoutSaving } from './testing/changeWithoutSaving';
import { applyDerivedChange, timerCommands } from './timerCommands';

// Lamps count down timers themselves. A phone that finds an unknown timer on a lamp deletes it there, even if another
// phone has just started it. When the app learns of such a mistake, it starts the timer again for the time that is left.
//
// Each test begins at 12:00. A tea timer has just been started on two lamps, which store it in slot 5 until 12:05. The
// tests differ in which phone has started it. `applyReceivedSettings` stands for a report of another phone, and
// `applyCloudSettings` for what the cloud returns.

const AT_12_00 = Date.parse('2026-06-01T12:00Z');
const AT_12_05 = Date.parse('2026-06-01T12:05Z');
const AT_12_10 = Date.parse('2026-06-01T12:10Z');

const stoppedTea = createTeaTimer(['hall', 'attic'], { id: 5 });
const runningTea: Timer = { ...stoppedTea, runningUntil: AT_12_05, savedDevices: ['hall', 'attic'] };

let home: TestHome;
let hallLamp: TestDevice;
let atticLamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  home.startRoutineWorker();
  home.store.runSaga(scheduleConflictSagas);
  hallLamp = home.addDevice('hall');
  atticLamp = home.addDevice('attic');
  hallLamp.fillSlot(5, teaTimerCommands(300));
  atticLamp.fillSlot(5, teaTimerCommands(300));
});
afterEach(() => home.close());

/** Returns when each timer on a lamp ends, by slot. */
const getEnds = ({ slots }: TestDevice): Record<number, string> =>
  Object.fromEntries(slots.stored.map(({ id, due }) => [id, new Date(due!).toISOString().slice(11, 19)]));

/** Returns what another phone reports after it has started or stopped the tea timer. */
const reportOf = (tea: Timer, changedAt: number) => ({
  timers: [tea],
  configuration: { times: { timers: { 5: { parts: { 'runningUntil+savedDevices': changedAt } } } } },
});

describe('a timer of another phone that the app has deleted from a lamp by mistake', () => {
  beforeEach(async () => {
    home.store.dispatch(timerActions.addTimer(stoppedTea)); // The app doesn't know of the start yet.
    queueCheck('hall', 5);
    await home.pass(5000);
    expect(getEnds(hallLamp)).toEqual({});
  });

  it('is started again, only on that lamp, when the app learns of the start', async () => {
    applyReceivedSettings(reportOf(runningTea, AT_12_00));
    await home.untilAnswered();

    expect(getEnds(hallLamp)).toEqual({ 5: '12:05:00' });
    expect(atticLamp.received).toEqual([]);
  });

  // The app only looks for mistakes that it has made since the start.
  it('is started again even if the other phone’s clock is a second fast', async () => {
    applyReceivedSettings(reportOf(runningTea, AT_12_00 + 1000));
    await home.untilAnswered();

    expect(getEnds(hallLamp)).toEqual({ 5: '12:05:00' });
  });

  it('isn’t started again while the user is stopping it, even if another lamp is slow to stop', async () => {
    applyReceivedSettings(reportOf(runningTea, AT_12_00));
    await home.pass(1); // The app has sent its first commands, but no lamp has answered.

    atticLamp.ignore();
    timerCommands.deleteTimerFromDevice(runningTea).catch(() => {}); // fails because of the lamp in the attic
    await home.untilUpdated();

    expect(getEnds(hallLamp)).toEqual({});
  });

  it('still switches the lamp on at its end, even if the lamp is slightly late', async () => {
    await home.pass(400); // 294.6 seconds are left now, but the app can only send whole seconds.
    applyReceivedSettings(reportOf(runningTea, AT_12_00));

    await home.pass(AT_12_05 - Date.now());
    applyDerivedChange(5, { runningUntil: 0, savedDevices: [] }); // as the app does when a timer has ended
    expect(hallLamp.executed).toEqual([]);

    await home.pass(1000);
    expect(hallLamp.executed).toEqual(['s 1', 'gbr 127 500']); // on, and dimmed
  });

  describe('and started again', () => {
    beforeEach(async () => {
      applyReceivedSettings(reportOf(runningTea, AT_12_00));
      await home.untilAnswered();
      expect(getEnds(hallLamp)).toEqual({ 5: '12:05:00' });

      applyReceivedSettings(reportOf(stoppedTea, Date.now()));
      await home.untilUpdated();
    });

    it('is deleted when the other phone stops it', () => {
      expect(getEnds(hallLamp)).toEqual({});
    });

    it('is only deleted once, even if the user renames it after that', async () => {
      hallLamp.takeCommands();
      home.store.dispatch(timerActions.updateTimer({ ...stoppedTea, name: 'Green tea' }));
      await home.untilUpdated();

      expect(hallLamp.takeCommands()).toEqual([]);
    });
  });
});

describe('a new timer that another phone has deleted from a lamp, because only this phone knows it,', () => {
  const noTimers = { routines: [], timers: [] };
  beforeEach(() => {
    changeWithoutSaving(() => home.store.dispatch(timerActions.addTimer(runningTea)));
    hallLamp.clearSlot(5);
  });

  it('is started again', async () => {
    await home.pass(10_000);
    applyReceivedSettings(noTimers);
    await home.untilAnswered();

    expect(getEnds(hallLamp)).toEqual({ 5: '12:05:00' });
  });

  it('is started again when the lamp is back, if the app can’t reach the lamp', async () => {
    home.setConnection('hall', { status: 'offline' });
    applyReceivedSettings(noTimers);
    await home.pass(120_000);
    expect(getEnds(hallLamp)).toEqual({});

    home.setConnection('hall');
    await home.untilAnswered();

    expect(getEnds(hallLamp)).toEqual({ 5: '12:05:00' });
  });
});

describe('a timer that the user has started on this phone', () => {
  beforeEach(() => {
    home.store.dispatch(timerActions.addTimer(stoppedTea));
    changeWithoutSaving(() => home.store.dispatch(timerActions.updateTimer(runningTea)));
  });

  it('is started again if another phone has deleted it from a lamp, and the cloud lacks the start', async () => {
    hallLamp.clearSlot(5);
    await home.pass(20_000); // After 15 seconds, the start can no longer be on its way to the cloud.
    expect(getEnds(hallLamp)).toEqual({});

    applyCloudSettings({ timers: [stoppedTea] });
    await home.untilAnswered();

    expect(getEnds(hallLamp)).toEqual({ 5: '12:05:00' });
  });

  it('is deleted from its lamps when another phone removes it', async () => {
    const UNKNOWN_CREATION_TIME = 0;
    const times = { timers: { 5: { removed: { [UNKNOWN_CREATION_TIME]: AT_12_00 } } } };

    // The other phone doesn't know of the start yet, so it sends nothing to the lamps.
    applyReceivedSettings({ timers: [], configuration: { times } });
    await home.untilUpdated();

    expect(getEnds(hallLamp)).toEqual({});
    expect(getEnds(atticLamp)).toEqual({});
  });

  it('keeps running if another phone stops it and at once starts it again', async () => {
    home.replaceSettingsInCloud(reportOf(runningTea, AT_12_00 + 1));
    applyReceivedSettings(reportOf(stoppedTea, AT_12_00)); // The report of the new start is still on its way.
    await home.untilUpdated();

    expect(getEnds(hallLamp)).toEqual({ 5: '12:05:00' });
  });
});

it('a timer that another phone has deleted from a lamp stays deleted if the cloud only lacks its new name', async () => {
  const renamedTea = { ...runningTea, name: 'Green tea' };
  home.store.dispatch(timerActions.addTimer(runningTea));
  changeWithoutSaving(() => home.store.dispatch(timerActions.updateTimer(renamedTea)));
  hallLamp.clearSlot(5);
  await home.pass(20_000); // After 15 seconds, the name can no longer be on its way to the cloud.

  applyCloudSettings({ timers: [runningTea] });
  await home.untilUpdated();

  expect(getEnds(hallLamp)).toEqual({});
});

// If two phones start new timers with the same number, the second one replaces the first one on their lamps. The app
// then gives its own timer another number, so that both can run.
describe('a timer whose number has changed from 5 to 6', () => {
  const movedTea = { ...runningTea, id: 6 };

  it('is started again in its new slot, together with the other phone’s timer in the old one', async () => {
    // In the hall, the tea has replaced the eggs.
    const eggs = createTeaTimer(['hall'], { id: 5, runningUntil: AT_12_10, savedDevices: ['hall'] });

    home.store.dispatch(timerActions.setTimers({ 5: eggs, 6: movedTea }));
    home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 5, to: 6 }));
    await home.untilAnswered();

    expect(getEnds(hallLamp)).toEqual({ 5: '12:10:00', 6: '12:05:00' });
    expect(getEnds(atticLamp)).toEqual({ 6: '12:05:00' });
  });

  it('can be stopped before its lamps have got the new number', async () => {
    home.breakCloud(); // The app has to read the cloud first.
    home.store.dispatch(timerActions.setTimers({ 6: movedTea }));
    home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 5, to: 6 }));
    await home.untilUpdated();

    home.store.dispatch(timerActions.updateTimer({ ...stoppedTea, id: 6 }));
    home.replaceSettingsInCloud({});
    await home.pass(10_000);

    expect(getEnds(hallLamp)).toEqual({});
    expect(getEnds(atticLamp)).toEqual({});
  });
});
