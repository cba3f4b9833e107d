import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import type { SettingsPart } from '#/communication/cloud/document/settingsDocument';
import { applyCloudSettings, applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { scheduleChangedSignal, scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { connectionTimeouts } from '#/communication/connectionTimeouts';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { lampTask, wakeup } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { scheduleConflictSagas } from './scheduleConflictSagas';
import { clearSlot } from './slotCommands';
import { queueCheck, queueUserChange } from './slotQueue';
import { applyDerivedChange, timerState } from './timerState';

/** The part of a timer that shows whether it is running. */
const RUN = 'runningUntil+savedDevices';

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
  home.store.runSaga(scheduleConflictSagas);
});
afterEach(() => home.close());

const inCloud = (settings: SettingsPart) =>
  vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {}, ...settings });

test('two running timers that had the same number both keep their end when one of them is moved', async () => {
  const lamps = ['both', 'mine'].map((id) => home.addDevice(id));
  const running = (id: number, name: string, devices: string[], seconds: number) => ({
    id,
    name,
    duration: 600_000,
    tasks: [lampTask(devices)],
    runningUntil: Date.now() + 1000 * seconds,
    savedDevices: devices,
  });
  for (const { slots } of lamps) slots.handle({ action: 'put', id: '1', commands: 'R 100;s 1;' });
  home.store.dispatch(
    timerActions.setTimers({
      1: running(1, 'Theirs', ['both'], 200),
      2: running(2, 'Mine', ['both', 'mine'], 100),
    }),
  );
  home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 1, to: 2 }));
  await home.pass(100);
  const [both, mine] = lamps.map(({ stored }) =>
    Object.entries(stored).map(([id, text]) => `${id} ${text.split(';')[0]}`),
  );
  expect([both, mine]).toEqual([['1 R 200', '2 R 100'], ['2 R 100']]);
});

test('a timer that is stopped before its lamp gets the new number is deleted there', async () => {
  const worker = new RoutineQueueWorker();
  const lamp = home.addDevice('lamp');
  lamp.slots.handle({ action: 'put', id: '1', commands: 'R 300;s 1;' });
  const tea = { id: 2, name: 'Tea', duration: 300_000, tasks: [lampTask(['lamp'])] };
  const running = { ...tea, runningUntil: Date.now() + 200_000, savedDevices: ['lamp'] };
  home.store.dispatch(timerActions.setTimers({ 2: running }));
  vi.mocked(cloudService.syncDataFromCloud).mockRejectedValueOnce(new Error('offline'));
  home.store.dispatch(scheduleMovedSignal({ kind: 'timers', from: 1, to: 2 }));
  home.store.dispatch(timerActions.updateTimer({ ...tea, runningUntil: 0, savedDevices: [] }));
  await home.pass(10_000);
  expect(lamp.stored).toEqual({});
  worker.stop();
});

test('lamps get a moved routine in its new slot, and the old slot is updated', async () => {
  const worker = new RoutineQueueWorker();
  const lamp = home.addDevice('lamp');
  const mine = wakeup(['lamp'], { hour: 8 });
  lamp.slots.handle({ action: 'put', id: '201', commands: 'C 30 8 * * 0;s 1;' });
  home.store.dispatch(routineActions.setRoutines({ 201: wakeup(['elsewhere']), 202: { ...mine, id: 202 } }));
  home.store.dispatch(scheduleMovedSignal({ kind: 'routines', from: 201, to: 202 }));
  await home.pass(10_000);
  expect(Object.keys(lamp.stored)).toEqual(['202']);
  worker.stop();
});

test('a timer is restored if this phone deleted it before learning that another phone had started it', async () => {
  const worker = new RoutineQueueWorker();
  const lamp = home.addDevice('lamp');
  const tea = { id: 5, name: 'Tea', duration: 300_000, tasks: [lampTask(['lamp'])] };
  home.store.dispatch(timerActions.setTimers({ 5: tea }));
  lamp.slots.handle({ action: 'put', id: '5', commands: 'R 300;s 1;' });
  const startedAt = Date.now();
  queueCheck('lamp', 5);
  await home.pass(10_000);
  expect(lamp.stored).toEqual({});
  const running = { ...tea, runningUntil: startedAt + tea.duration, savedDevices: ['lamp'] };
  const times = { timers: { 5: { parts: { [RUN]: startedAt } } } };
  inCloud({ timers: [running], configuration: { times } });
  applyReceivedSettings({ timers: [running], configuration: { times } });
  await home.pass(5000);
  expect(Object.keys(lamp.stored)).toEqual(['5']);
  worker.stop();
});

describe('a timer that this phone has deleted from a lamp by mistake', () => {
  const tea = { id: 5, name: 'Tea', duration: 300_000, tasks: [lampTask(['lamp', 'other'])] };
  let worker: RoutineQueueWorker;
  let lamp: TestDevice;
  let other: TestDevice;
  let running: Timer;
  beforeEach(() => {
    worker = new RoutineQueueWorker();
    [lamp, other] = [home.addDevice('lamp'), home.addDevice('other')];
    running = { ...tea, runningUntil: Date.now() + 19_600, savedDevices: ['lamp', 'other'] };
    home.store.dispatch(timerActions.setTimers({ 5: running }));
    void clearSlot('lamp', 5);
    home.store.dispatch(scheduleChangedSignal({ kind: 'timers', id: 5, changedAt: Date.now() }));
  });
  afterEach(() => worker.stop());

  test('is not restored while its user is stopping it, even if another lamp is slow', async () => {
    other.overrideAnswer = () => null;
    await home.pass(1);
    const stopped = timerState.deleteTimerFromDevice(running).catch(() => {});
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
    await home.pass(connectionTimeouts.command);
    await stopped;
  });

  test('is deleted again if another phone was just stopping it', async () => {
    await home.pass(1000);
    expect(Object.keys(lamp.stored)).toEqual(['5']);
    home.store.dispatch(timerActions.setTimers({ 5: tea }));
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
  });

  test('still switches the lamp if phones consider the timer over a moment too early', async () => {
    await home.pass(19_600);
    applyDerivedChange(5, { runningUntil: 0 });
    await home.pass(1000);
    expect(lamp.executed).toContain('s 1');
  });
});

describe('a timer that was started here and stopped on another phone', () => {
  const tea = { id: 5, name: 'Tea', duration: 300_000, tasks: [lampTask(['lamp'])] };
  const running = () => ({ ...tea, runningUntil: Date.now() + tea.duration, savedDevices: ['lamp'] });

  function startHere() {
    const lamp = home.addDevice('lamp');
    lamp.slots.handle({ action: 'put', id: '5', commands: 'R 300;s 1;' });
    home.store.dispatch(timerActions.setTimers({ 5: running() }));
    const started = { kind: 'changed' as const, parts: { [RUN]: '' } };
    home.store.dispatch(settingsSyncActions.noteOwnChanges({ timers: { 5: started } }));
    return lamp;
  }

  /** Receives a later change from another phone. */
  const receive = (timers: Timer[], change: object) =>
    applyReceivedSettings({ timers, configuration: { times: { timers: { 5: change } } } });

  test('is deleted from the lamps, even if the other phone has removed it', async () => {
    const worker = new RoutineQueueWorker();
    const lamp = startHere();
    receive([], { removed: { 0: Date.now() + 1000 } });
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
    worker.stop();
  });

  test('keeps running if it was started again before this phone learned that it was stopped', async () => {
    const worker = new RoutineQueueWorker();
    const lamp = startHere();
    const times = { timers: { 5: { parts: { [RUN]: Date.now() + 2000 } } } };
    inCloud({ timers: [running()], configuration: { times } });
    receive([tea], { parts: { [RUN]: Date.now() + 1000 } });
    await home.pass(5000);
    expect(Object.keys(lamp.stored)).toEqual(['5']);
    worker.stop();
  });
});

test.each([
  ['to the lamps', 'connected'],
  ['to a lamp that is reached later', 'offline'],
] as const)(
  'schedules that come back into the lists after a removal also come back %s',
  async (_, status) => {
    const worker = new RoutineQueueWorker();
    const lamp = home.addDevice('lamp');
    home.connect(lamp, { status });
    const tea = { id: 5, name: 'Tea', duration: 300_000, tasks: [lampTask(['lamp'])] };
    const running = { ...tea, runningUntil: Date.now() + 200_000, savedDevices: ['lamp'] };
    home.store.dispatch(routineActions.setRoutines({ 201: wakeup(['lamp']) }));
    home.store.dispatch(timerActions.setTimers({ 5: running }));
    const made = { kind: 'new' as const, parts: { '': '' } };
    home.store.dispatch(settingsSyncActions.noteOwnChanges({ routines: { 201: made }, timers: { 5: made } }));
    applyReceivedSettings({ routines: [], timers: [] });
    await home.pass(1000);
    home.connect(lamp);
    await home.pass(5000);
    expect(Object.keys(lamp.stored)).toEqual(['5', '201']);
    expect(lamp.stored[5]).toMatch(/^R (199|200);/);
    worker.stop();
  },
);

describe('a timer that the lamp no longer has', () => {
  const tea = { id: 5, name: 'Tea', duration: 300_000, tasks: [lampTask(['lamp'])] };

  test.each([
    ['counts as expired if this phone has only renamed it', 'name', []],
    ['is restored if this phone hasn’t reported its start yet', 'runningUntil+savedDevices', ['5']],
  ])('%s', async (_, part, slots) => {
    const lamp = home.addDevice('lamp');
    const running = { ...tea, runningUntil: Date.now() + 200_000, savedDevices: ['lamp'] };
    home.store.dispatch(timerActions.setTimers({ 5: { ...running, name: 'Green tea' } }));
    const change = { kind: 'changed' as const, parts: { [part]: '' } };
    home.store.dispatch(settingsSyncActions.noteOwnChanges({ timers: { 5: change } }));
    await home.pass(connectionTimeouts.settling);
    applyCloudSettings({ timers: [part === 'name' ? running : tea] });
    await home.pass(1000);
    expect(Object.keys(lamp.stored)).toEqual(slots);
  });
});

test('a lamp that gets a routine from this phone while another phone changes it ends up with the later version', async () => {
  const worker = new RoutineQueueWorker();
  const lamp = home.addDevice('lamp');
  home.store.dispatch(routineActions.setRoutines({ 201: wakeup(['lamp']) }));
  queueUserChange('lamp', 201);
  await home.pass(5000);
  expect(lamp.stored[201]).toMatch(/^C 30 6 /);
  applyReceivedSettings({ routines: [wakeup(['lamp'], { hour: 9 })] });
  await home.pass(5000);
  expect(lamp.stored[201]).toMatch(/^C 30 9 /);
  worker.stop();
});

test('a removed alarm is deleted from the lamp each time a phone that doesn’t know of the removal restores it', async () => {
  const worker = new RoutineQueueWorker();
  const lamp = home.addDevice('lamp');
  const removal = { kind: 'removed' as const, parts: {} };
  home.store.dispatch(settingsSyncActions.noteOwnChanges({ routines: { 201: removal } }));
  await home.pass(connectionTimeouts.settling);
  // In the first round, the cloud doesn't have the removal yet.
  for (const routines of [[wakeup(['lamp'])], []]) {
    lamp.slots.handle({ action: 'put', id: '201', commands: 'C 30 6 * * 0;s 1;' });
    applyCloudSettings({ routines });
    await home.pass(10_000);
    expect(lamp.stored).toEqual({});
  }
  worker.stop();
});
