import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import type { SettingsPart } from '#/communication/cloud/document/settingsDocument';
import { applyCloudSettings, applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { scheduleChangedSignal, scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { connectionTimes } from '#/communication/connectionTimes';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { lampTask, wakeup } from '../testing/schedules';
import { movedSchedulesSagas } from './movedSchedulesSagas';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { clearSlot } from './slotCommands';
import { checkSlot, queueSlot } from './slotQueue';
import { concludeTimer, timerState } from './timerState';

/** The part of a timer that says whether it runs. */
const RUN = 'runningUntil+savedDevices';

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
  home.store.runSaga(movedSchedulesSagas);
});
afterEach(() => home.close());

const inCloud = (settings: SettingsPart) =>
  vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {}, ...settings });

test('a running timer that gets another number keeps its end, and so does the one that has its old number', async () => {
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

test('a timer that is stopped before its lamp has heard of its new number leaves the lamp', async () => {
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

test('lamps get a routine in its new slot, and in the old one what belongs there now', async () => {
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

test('a timer runs on if this phone took its slot off the lamp before it heard that another had started it', async () => {
  const worker = new RoutineQueueWorker();
  const lamp = home.addDevice('lamp');
  const tea = { id: 5, name: 'Tea', duration: 300_000, tasks: [lampTask(['lamp'])] };
  home.store.dispatch(timerActions.setTimers({ 5: tea }));
  lamp.slots.handle({ action: 'put', id: '5', commands: 'R 300;s 1;' });
  const startedAt = Date.now();
  checkSlot('lamp', 5);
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

describe('a timer that this phone has taken off a lamp by mistake', () => {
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

  test('is not put back while its user stops it, also if another lamp is slow', async () => {
    other.interfere = () => null;
    await home.pass(1);
    const stopped = timerState.deleteTimerFromDevice(running).catch(() => {});
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
    await home.pass(connectionTimes.command);
    await stopped;
  });

  test('leaves the lamp again if another phone was just stopping it', async () => {
    await home.pass(1000);
    expect(Object.keys(lamp.stored)).toEqual(['5']);
    home.store.dispatch(timerActions.setTimers({ 5: tea }));
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
  });

  test('switches the lamp at its end, though phones see that a moment earlier', async () => {
    await home.pass(19_600);
    concludeTimer(5, { runningUntil: 0 });
    await home.pass(1000);
    expect(lamp.did).toContain('s 1');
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

  /** Another phone has changed it since. */
  const hear = (timers: Timer[], change: object) =>
    applyReceivedSettings({ timers, configuration: { times: { timers: { 5: change } } } });

  test('goes from the lamps, also when it was removed in that moment', async () => {
    const worker = new RoutineQueueWorker();
    const lamp = startHere();
    hear([], { removed: { 0: Date.now() + 1000 } });
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
    worker.stop();
  });

  test('runs on if it was started again before this phone woke and heard of both', async () => {
    const worker = new RoutineQueueWorker();
    const lamp = startHere();
    const times = { timers: { 5: { parts: { [RUN]: Date.now() + 2000 } } } };
    inCloud({ timers: [running()], configuration: { times } });
    hear([tea], { parts: { [RUN]: Date.now() + 1000 } });
    await home.pass(5000);
    expect(Object.keys(lamp.stored)).toEqual(['5']);
    worker.stop();
  });
});

test.each([
  ['to the lamps', 'connected'],
  ['to a lamp that is reached later', 'offline'],
] as const)(
  'what another phone has removed and comes back into the lists comes back %s',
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

describe('a timer that the lamp no longer holds', () => {
  const tea = { id: 5, name: 'Tea', duration: 300_000, tasks: [lampTask(['lamp'])] };

  test.each([
    ['has run out if this phone has only renamed it', 'name', []],
    ['runs on if this phone had yet to tell of its start', 'runningUntil+savedDevices', ['5']],
  ])('%s', async (_, part, slots) => {
    const lamp = home.addDevice('lamp');
    const running = { ...tea, runningUntil: Date.now() + 200_000, savedDevices: ['lamp'] };
    home.store.dispatch(timerActions.setTimers({ 5: { ...running, name: 'Green tea' } }));
    const change = { kind: 'changed' as const, parts: { [part]: '' } };
    home.store.dispatch(settingsSyncActions.noteOwnChanges({ timers: { 5: change } }));
    await home.pass(connectionTimes.settling);
    applyCloudSettings({ timers: [part === 'name' ? running : tea] });
    await home.pass(1000);
    expect(Object.keys(lamp.stored)).toEqual(slots);
  });
});

test('a lamp that was told a routine here in the moment of another phone’s change gets the later version', async () => {
  const worker = new RoutineQueueWorker();
  const lamp = home.addDevice('lamp');
  home.store.dispatch(routineActions.setRoutines({ 201: wakeup(['lamp']) }));
  queueSlot('lamp', 201);
  await home.pass(5000);
  expect(lamp.stored[201]).toMatch(/^C 30 6 /);
  applyReceivedSettings({ routines: [wakeup(['lamp'], { hour: 9 })] });
  await home.pass(5000);
  expect(lamp.stored[201]).toMatch(/^C 30 9 /);
  worker.stop();
});

test('an alarm that was removed here and put back by a phone that has yet to hear of it leaves the lamp each time', async () => {
  const worker = new RoutineQueueWorker();
  const lamp = home.addDevice('lamp');
  const removal = { kind: 'removed' as const, parts: {} };
  home.store.dispatch(settingsSyncActions.noteOwnChanges({ routines: { 201: removal } }));
  await home.pass(connectionTimes.settling);
  // The cloud has yet to take the removal, and then has taken it.
  for (const routines of [[wakeup(['lamp'])], []]) {
    lamp.slots.handle({ action: 'put', id: '201', commands: 'C 30 6 * * 0;s 1;' });
    applyCloudSettings({ routines });
    await home.pass(10_000);
    expect(lamp.stored).toEqual({});
  }
  worker.stop();
});
