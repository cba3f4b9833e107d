import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import type { SettingsPart } from '#/communication/cloud/document/settingsDocument';
import { applyCloudSettings, applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { scheduleChangedSignal, scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { connectionTimeouts } from '#/communication/connectionTimeouts';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { tea, teaCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { scheduleConflictSagas } from './scheduleConflictSagas';
import { clearSlot } from './slotCommands';
import { queueCheck } from './slotQueue';
import { applyDerivedChange, timerCommands } from './timerCommands';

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
});

/** A timer of five minutes that isn't running. Lamps store it in slot 5. */
const stoppedTimer = tea(['lamp']);

/** Returns a timer that is running on all its lamps and ends after these seconds. */
const run = (timer: Timer, seconds = 300): Timer => ({
  ...timer,
  runningUntil: Date.now() + 1000 * seconds,
  savedDevices: timer.tasks.flatMap(({ devices }) => devices),
});

const storeInApp = (...timers: Timer[]) =>
  home.store.dispatch(timerActions.setTimers(Object.fromEntries(timers.map((timer) => [timer.id, timer]))));

/** The part of a timer's record that shows whether the timer is running. */
const RUN = 'runningUntil+savedDevices';

/** Returns the cloud's settings after another phone has started or stopped the timer at this time. */
const changedByOther = (timer: Timer, time: number): SettingsPart => ({
  timers: [timer],
  configuration: { times: { timers: { [timer.id]: { parts: { [RUN]: time } } } } },
});

/** Records that the cloud doesn't have this phone's change to a part of the timer yet. */
const noteOwnChange = (part: string) =>
  home.store.dispatch(
    settingsSyncActions.noteOwnChanges({
      timers: { [stoppedTimer.id]: { kind: 'changed', parts: { [part]: '' } } },
    }),
  );

describe('a timer that gets another number, because another phone’s timer has the same', () => {
  it('keeps its end, as does the other timer', async () => {
    const sharedLamp = home.addDevice('shared');
    const ownLamp = home.addDevice('own');
    sharedLamp.fillSlot(1, teaCommands(100));
    ownLamp.fillSlot(1, teaCommands(100));
    const other = tea(['shared'], { id: 1 });
    const moved = tea(['shared', 'own'], { id: 2 });
    storeInApp(run(other, 200), run(moved, 100));

    home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 1, to: 2 }));
    await home.pass(100);

    expect(sharedLamp.stored).toEqual({ 1: teaCommands(200), 2: teaCommands(100) });
    expect(ownLamp.stored).toEqual({ 2: teaCommands(100) });
  });

  it('is deleted under its old number if it is stopped before its lamp gets the new one', async () => {
    lamp.fillSlot(1, teaCommands());
    storeInApp(run(stoppedTimer));
    vi.mocked(cloudService.syncDataFromCloud).mockRejectedValueOnce(new Error('offline'));

    home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 1, to: stoppedTimer.id }));
    storeInApp(tea(['lamp'], { runningUntil: 0, savedDevices: [] }));
    await home.pass(10_000);

    expect(lamp.stored).toEqual({});
  });
});

it('a timer is restored if this phone deleted it before learning that another phone had started it', async () => {
  storeInApp(stoppedTimer);
  lamp.fillSlot(5, teaCommands());
  const startTime = Date.now();
  const running = run(stoppedTimer);
  queueCheck('lamp', 5);
  await home.pass(10_000);
  expect(lamp.stored).toEqual({});

  const settings = changedByOther(running, startTime);
  vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {}, ...settings });
  applyReceivedSettings(settings);
  await home.pass(5000);

  expect(lamp.stored).toEqual({ 5: teaCommands(290) });
});

describe('a timer that this phone has deleted from one of its two lamps by mistake', () => {
  let otherLamp: TestDevice;
  let running: Timer;
  beforeEach(() => {
    otherLamp = home.addDevice('other');
    // Lamps count whole seconds, so the restored timer ends 0.4 seconds late.
    running = run(tea(['lamp', 'other']), 19.6);
    storeInApp(running);
    void clearSlot('lamp', 5);
    home.store.dispatch(scheduleChangedSignal({ kind: 'timers', id: 5, changedAt: Date.now() }));
  });

  it('is restored', async () => {
    await home.pass(1000);
    expect(lamp.stored).toEqual({ 5: teaCommands(20) });
  });

  it('is not restored while the user is stopping it, even if the other lamp is slow', async () => {
    otherLamp.ignore();
    await home.pass(1);
    const stopping = timerCommands.deleteTimerFromDevice(running).catch(() => {});
    await home.pass(5000);
    expect(lamp.stored).toEqual({});

    await home.pass(connectionTimeouts.command);
    await stopping;
  });

  it('is deleted again if another phone was just stopping it', async () => {
    await home.pass(1000);
    storeInApp(stoppedTimer);
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
  });

  it('still switches the lamp if the app considers it over a moment too early', async () => {
    await home.pass(19_600);
    applyDerivedChange(5, { runningUntil: 0 });
    await home.pass(1000);
    expect(lamp.executed).toContain('s 1');
  });
});

describe('a timer that was started on this phone, and then stopped on another', () => {
  beforeEach(() => {
    lamp.fillSlot(5, teaCommands());
    storeInApp(run(stoppedTimer));
    noteOwnChange(RUN);
  });

  it('is deleted from its lamp, even if the other phone has removed it', async () => {
    const removed = { removed: { 0: Date.now() + 1000 } };
    applyReceivedSettings({ timers: [], configuration: { times: { timers: { 5: removed } } } });
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
  });

  it('keeps running if it was started again before this phone learned that it was stopped', async () => {
    const startedAgain = changedByOther(run(stoppedTimer), Date.now() + 2000);
    vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {}, ...startedAgain });

    applyReceivedSettings(changedByOther(stoppedTimer, Date.now() + 1000));
    await home.pass(5000);

    expect(lamp.stored).toEqual({ 5: teaCommands() });
  });
});

describe('a timer that its lamp no longer has', () => {
  beforeEach(() => storeInApp({ ...run(stoppedTimer), name: 'Green tea' }));

  it('counts as expired if this phone has only renamed it', async () => {
    const running = run(stoppedTimer);
    noteOwnChange('name');
    await home.pass(connectionTimeouts.settling);
    applyCloudSettings({ timers: [running] });
    await home.pass(1000);
    expect(lamp.stored).toEqual({});
  });

  it('is restored if this phone hasn’t reported its start yet', async () => {
    noteOwnChange(RUN);
    await home.pass(connectionTimeouts.settling);
    applyCloudSettings({ timers: [stoppedTimer] });
    await home.pass(1000);
    expect(lamp.stored).toEqual({ 5: teaCommands(285) });
  });
});
