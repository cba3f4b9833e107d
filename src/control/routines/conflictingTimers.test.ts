import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { applyCloudSettings, applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { getSettingsSync, settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { connectionTimeouts } from '#/communication/connectionTimeouts';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createTeaTimer, teaTimerCommands } from '../testing/schedules';
import { scheduleConflictSagas } from './scheduleConflictSagas';
import { queueCheck } from './slotQueue';
import { applyDerivedChange, timerCommands } from './timerCommands';

// Lamps count down timers themselves. Each phone sends its timers to the lamps, and reports them to the other phones. A
// phone that finds an unknown timer on a lamp deletes it there, even if another phone has just started it. When the app
// learns of such a mistake, it starts the timer again for the seconds that are left.

/** A timer of 300 seconds that isn't running. Lamps store it in slot 5. */
const tea = createTeaTimer(['hall', 'attic'], { id: 5 });
/** The part of a timer that changes when it is started or stopped. Each part has its own change time. */
const RUN = 'runningUntil+savedDevices';

let home: TestHome;
let hallLamp: TestDevice;
let atticLamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  home.startRoutineWorker();
  home.store.runSaga(scheduleConflictSagas);
  hallLamp = home.addDevice('hall');
  atticLamp = home.addDevice('attic');
  storeInApp(tea);
});
afterEach(async () => {
  await home.pass(connectionTimeouts.command); // Until then, the app remembers a timer that it is stopping.
  await home.close();
});

describe('a timer of another phone that the app has deleted from a lamp by mistake', () => {
  /** Lets the app find the timer on the lamp in the hall before it learns of the start. */
  async function deleteUnknownTimer(): Promise<void> {
    queueCheck('hall', 5);
    await home.pass(10_000);
    expect(hallLamp.stored).toEqual({});
  }

  it('is started there again when the app learns of the start', async () => {
    const start = reportOf(startOn(hallLamp, atticLamp));
    await deleteUnknownTimer();

    receive(start);
    await home.pass(1000);

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(290) });
    expect(atticLamp.stored).toEqual({ 5: teaTimerCommands(300) });
  });

  // The app only looks for mistakes that it has made since the start.
  it('is started again even if the other phone’s clock is a second fast', async () => {
    const start = reportOf(startOn(hallLamp), { at: Date.now() + 1000 });
    await deleteUnknownTimer();

    receive(start);
    await home.pass(1000);

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(290) });
  });

  it('isn’t started again while the user is stopping it, even if another lamp is slow to stop', async () => {
    const running = startOn(hallLamp, atticLamp);
    const start = reportOf(running);
    await deleteUnknownTimer();
    receive(start);
    await home.pass(1); // The app has sent its first commands, but no lamp has answered.

    atticLamp.ignore();
    timerCommands.deleteTimerFromDevice(running).catch(() => {}); // fails because of the lamp in the attic
    await home.pass(5000);

    expect(hallLamp.stored).toEqual({});
  });

  it('is deleted once more if the other phone stops it after that', async () => {
    const start = reportOf(startOn(hallLamp));
    await deleteUnknownTimer();
    receive(start);
    await home.pass(1000);
    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(290) });

    const stop = reportOf(tea);
    receive(stop);
    await home.pass(5000);

    expect(hallLamp.stored).toEqual({});

    // Further changes don't make the app delete it again.
    hallLamp.takeCommands();
    storeInApp({ ...tea, name: 'Green tea' });
    await home.pass(5000);
    expect(hallLamp.takeCommands()).toEqual([]);
  });

  it('still switches the lamp on at its end, even if the lamp is slightly late', async () => {
    const running = startOn(hallLamp);
    const start = reportOf(running);
    await deleteUnknownTimer();
    await home.pass(400); // 289.6 seconds are left now, but the app can only send whole seconds.
    receive(start);

    await home.pass(running.runningUntil! - Date.now());
    home.replaceSettingsInCloud({});
    applyDerivedChange(5, { runningUntil: 0, savedDevices: [] }); // as the app does when a timer has ended
    expect(hallLamp.executed).toEqual([]);

    await home.pass(1000);
    expect(hallLamp.executed).toContain('s 1');
  });
});

describe('a new timer that another phone has deleted from its lamp, because only this phone knows it,', () => {
  const noTimers = { routines: [], timers: [] };
  beforeEach(() => {
    storeInApp(startOn(hallLamp));
    noteUnsaved({ kind: 'new', parts: {} });
    hallLamp.clearSlot(5);
  });

  it('is started again', async () => {
    await home.pass(1000);
    applyReceivedSettings(noTimers);
    await home.pass(5000);

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(299) });
  });

  it('is started again when the lamp is back, if the app can’t reach the lamp', async () => {
    home.connect(hallLamp, { status: 'offline' });
    applyReceivedSettings(noTimers);
    await home.pass(120_000);
    expect(hallLamp.stored).toEqual({});

    home.connect(hallLamp);
    await home.untilAnswered();

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(180) });
  });
});

describe('a timer that the user has started on this phone', () => {
  let running: Timer;
  beforeEach(async () => {
    running = startOn(hallLamp);
    storeInApp(running);
    noteUnsaved({ kind: 'changed', parts: { [RUN]: '' } });
    await home.pass(1000);
  });

  it('is started again if another phone has deleted it from its lamp, and the cloud lacks the start', async () => {
    hallLamp.clearSlot(5);
    await home.pass(15_000); // Until then, the start could still be on its way to the cloud.
    expect(hallLamp.stored).toEqual({});

    applyCloudSettings({ timers: [tea] });
    await home.pass(1000);

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(284) });
  });

  it('stays deleted from its lamp if the cloud only lacks its new name', async () => {
    // The cloud saves the start, but not the new name.
    const { latest } = getSettingsSync(home.store.getState());
    home.store.dispatch(settingsSyncActions.noteSaved({ names: ['timers'], latest }));
    storeInApp({ ...running, name: 'Green tea' });
    noteUnsaved({ kind: 'changed', parts: { name: '' } });
    hallLamp.clearSlot(5);
    await home.pass(15_000); // Until then, the name could still be on its way to the cloud.

    applyCloudSettings({ timers: [running] });
    await home.pass(1000);

    expect(hallLamp.stored).toEqual({});
  });

  it('is deleted from its lamp when another phone removes it', async () => {
    const UNKNOWN_CREATION_TIME = 0;
    const times = { timers: { 5: { removed: { [UNKNOWN_CREATION_TIME]: Date.now() } } } };
    // The other phone doesn't know of the start yet, so it sends nothing to the lamp.
    applyReceivedSettings({ timers: [], configuration: { times } });
    await home.pass(5000);

    expect(hallLamp.stored).toEqual({});
  });

  it('keeps running if another phone stops it and at once starts it again', async () => {
    const stop = reportOf(tea);
    const newStart = reportOf(startOn(hallLamp), { at: Date.now() + 1 });

    home.replaceSettingsInCloud(newStart);
    applyReceivedSettings(stop); // The report of the new start is still on its way.
    await home.pass(5000);

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(300) });
  });
});

// If two phones start new timers with the same number, the second one replaces the first one on their lamps. The app
// then gives its own timer another number, so that both can run.
describe('a timer whose number has changed from 5 to 6', () => {
  it('is started again in its new slot, together with the other phone’s timer in the old one', async () => {
    const eggs = createTeaTimer(['hall'], { runningUntil: Date.now() + 600_000, savedDevices: ['hall'] });
    const renumberedTea = { ...startOn(hallLamp, atticLamp), id: 6 }; // has replaced the eggs on the lamp in the hall

    storeInApp(renumberedTea, eggs);
    home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 5, to: 6 }));
    await home.pass(1000);

    expect(hallLamp.stored).toEqual({ 5: teaTimerCommands(600), 6: teaTimerCommands(300) });
    expect(atticLamp.stored).toEqual({ 6: teaTimerCommands(300) });
  });

  it('can be stopped before its lamp has got the new number', async () => {
    const renumberedTea = { ...startOn(hallLamp), id: 6 };
    home.breakCloud(); // The app has to read the cloud first.
    storeInApp(renumberedTea);
    home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 5, to: 6 }));
    await home.pass(1000);

    storeInApp({ ...renumberedTea, runningUntil: 0, savedDevices: [] });
    home.replaceSettingsInCloud({});
    await home.pass(10_000);

    expect(hallLamp.stored).toEqual({});
  });
});

/** Replaces all timers in the app. Nothing is sent to the lamps. */
function storeInApp(...timers: Timer[]): void {
  home.store.dispatch(timerActions.setTimers(Object.fromEntries(timers.map((timer) => [timer.id, timer]))));
}

/** Starts the tea timer on lamps, and returns it as it is then stored on the phone that has started it. */
function startOn(...lamps: TestDevice[]): Timer {
  for (const lamp of lamps) lamp.fillSlot(5, teaTimerCommands(300));
  const savedDevices = lamps.map(({ device }) => device.localDeviceId);
  return { ...tea, runningUntil: Date.now() + 300_000, savedDevices };
}

/** Returns what another phone reports after it has started or stopped the timer, by default just now. */
const reportOf = (timer: Timer, { at = Date.now() } = {}) => ({
  timers: [timer],
  configuration: { times: { timers: { 5: { parts: { [RUN]: at } } } } },
});

/** Receives a report that has also been saved in the cloud. */
function receive(report: ReturnType<typeof reportOf>): void {
  home.replaceSettingsInCloud(report);
  applyReceivedSettings(report);
}

/** Records that the cloud doesn't have this change of the timer yet. */
function noteUnsaved(change: { kind: 'new' | 'changed'; parts: Record<string, string> }): void {
  home.store.dispatch(settingsSyncActions.noteOwnChanges({ timers: { 5: change } }));
}
