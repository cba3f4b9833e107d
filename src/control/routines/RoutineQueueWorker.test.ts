import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { updateCloudTime } from '#/core/cloudTime';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { effectActions } from '#/devices/effects/effectsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { lampTask, wakeup } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { routineState } from './routineState';
import { queueCheck, queueUserChange } from './slotQueue';

let home: TestHome;
let lamp: TestDevice;
let worker: RoutineQueueWorker;

const WAKEUP = 'C 30 6 * * 0,1,2,3,4;s 1;gbr 127 500;p 500;';
const { addRoutineToAllDevices, deleteRoutineFromAllDevices, updateRoutineOnAllDevices } = routineState;
const store = (routine: ReturnType<typeof wakeup>) =>
  home.store.dispatch(routineActions.updateRoutine(routine));
const isQueued = (id = 201) => !!home.record('lamp').routinesRequireUpdate?.includes(id);

/** Changes a routine in the same way as the form. */
function edit(before: ReturnType<typeof wakeup>, change: Parameters<typeof wakeup>[1]) {
  const after = { ...before, ...change };
  store(after);
  updateRoutineOnAllDevices(before, after);
  return after;
}

beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp', {}, 1);
  worker = new RoutineQueueWorker();
});
afterEach(() => {
  worker.stop();
  home.close();
  vi.unstubAllEnvs();
});

test('a routine reaches a lamp at once, and an unplugged one within seconds of its return', async () => {
  const routine = wakeup(['lamp']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  await home.pass(50);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP, false]);

  home.connect(lamp, { status: 'unreachable' });
  const later = edit(routine, { hour: 7 });
  await home.pass(60_000);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP, true]);
  lamp.takeCommands();
  home.connect(lamp);
  await home.pass(3000);
  expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP.replace('30 6', '30 7'), false]);

  store({ ...later, isEnabled: false });
  deleteRoutineFromAllDevices(later);
  await home.pass(50);
  expect(lamp.stored).toEqual({});
});

test.each([
  ['put', null],
  ['delete', null],
  ['put', { type: 'error', error: 'Busy' }],
])('repeats a change whose "%s" is answered with %j until the lamp has it', async (action, answer) => {
  const routine = wakeup(['lamp']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  await home.pass(50);
  lamp.overrideAnswer = (message) => (message.action === action ? answer : undefined);
  edit(routine, { minute: 45 });
  await home.pass(30_000);
  expect(isQueued()).toBe(true);
  lamp.overrideAnswer = () => undefined;
  await home.pass(60_000);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP.replace('30 6', '45 6'), false]);
});

test('reads the cloud less and less often for a lamp that refuses a routine, until its next change', async () => {
  const routine = wakeup(['lamp']);
  store(routine);
  lamp.overrideAnswer = ({ action }) => (action === 'put' ? { type: 'error', error: 'Busy' } : undefined);
  queueUserChange('lamp', 201);
  await home.pass(600_000);
  expect(vi.mocked(cloudService.syncDataFromCloud).mock.calls.length).toBeLessThan(15);
  lamp.overrideAnswer = () => undefined;
  queueUserChange('lamp', 201);
  await home.pass(1500);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP, false]);
});

test.each<[string, DeviceMessage | null]>([
  ['doesn’t answer', null],
  [
    'answers with an invalid slot list',
    { type: 'routine_list', routines: [{ id: { toString: 1 } }, { id: 5 }] },
  ],
])('a lamp that %s when its slots are requested still gets its routines', async (_, answer) => {
  lamp.overrideAnswer = ({ action }) => (action === 'list' ? answer : undefined);
  store(wakeup(['lamp']));
  queueUserChange('lamp', 201);
  await home.pass(5000);
  lamp.overrideAnswer = () => undefined;
  await home.pass(15_000);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP, false]);
});

describe('while the cloud is down', () => {
  beforeEach(() => void vi.mocked(cloudService.syncDataFromCloud).mockRejectedValue(new Error('offline')));

  test.each([
    ['', () => {}],
    [', even if its slot was checked before', () => queueCheck('lamp', 201)],
  ])('a lamp that comes back loses a routine that was removed here%s', async (_, doBefore) => {
    const routine = wakeup(['lamp']);
    store(routine);
    addRoutineToAllDevices(routine, []);
    await home.pass(50);
    doBefore();
    await home.pass(60_000);
    home.connect(lamp, { status: 'unreachable' });
    home.store.dispatch(routineActions.deleteRoutine(routine.id));
    deleteRoutineFromAllDevices(routine);
    await home.pass(60_000);
    home.connect(lamp);
    await home.pass(3000);
    expect([lamp.stored, isQueued()]).toEqual([{}, false]);
  });

  /** Simulates a queue that was restored from storage. */
  const restoreQueue = () => {
    lamp.slots.handle({ action: 'put', id: '250', commands: WAKEUP });
    const update = { localDeviceId: 'lamp', routinesRequireUpdate: [250], routinesRequireUpdateSince: 1 };
    home.store.dispatch(deviceActions.updateDevice(update));
  };

  test('a change from before the app’s start waits until other phones’ changes are known', async () => {
    restoreQueue();
    await home.pass(60_000);
    expect(lamp.stored).toEqual({ 250: WAKEUP });
    vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {} });
    await home.pass(60_000);
    expect(lamp.stored).toEqual({});
  });

  test('a change that no other phone can know of doesn’t have to wait', async () => {
    const removal = { kind: 'removed' as const, parts: { '': '' } };
    home.store.dispatch(settingsSyncActions.noteOwnChanges({ routines: { 250: removal } }));
    restoreQueue();
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
  });
});

test('a command that a lamp is slow to answer is queued, in case the app ends', async () => {
  const old = wakeup(['lamp']);
  store(old);
  addRoutineToAllDevices(old, []);
  await home.pass(50);
  lamp.overrideAnswer = () => null;
  home.store.dispatch(routineActions.deleteRoutine(old.id));
  deleteRoutineFromAllDevices(old);
  // The next routine gets the same number, so the lamp's list doesn't show which of the two it has.
  const next = wakeup(['lamp'], { hour: 9 });
  store(next);
  addRoutineToAllDevices(next, []);
  await home.pass(1500);
  expect(isQueued()).toBe(true);
});

describe('while a lamp plays the scene of an alarm', () => {
  const later = wakeup(['lamp'], { hour: 7 });
  const isPlaying = () => lamp.slots.stop();
  beforeEach(() => {
    lamp.slots.handle({ action: 'put', id: '201', scene: '100', commands: `${WAKEUP}p 60000;` });
    lamp.slots.handle({ action: 'start', id: '201' });
    useDeviceStateStore
      .getState()
      .updateDeviceState({ localDeviceId: 'lamp', state: { active_scene: '100' } });
  });

  test('it keeps playing when it gets a new version of the alarm', async () => {
    store(later);
    queueCheck('lamp', 201);
    await home.pass(5000);
    expect([lamp.stored[201], isQueued(), isPlaying()]).toEqual([
      WAKEUP.replace('30 6', '30 7'),
      false,
      true,
    ]);
  });

  test('it stops playing a scene that was removed', async () => {
    home.store.dispatch(effectActions.deleteEffect(100));
    edit(wakeup(['lamp']), later);
    await home.pass(50);
    expect(isPlaying()).toBe(false);
  });

  test('it gets a new version even if it has no room for both versions', async () => {
    lamp.overrideAnswer = ({ action }) =>
      action === 'put' && lamp.stored[201] ? { type: 'error', error: 'No routine slots left' } : undefined;
    edit(wakeup(['lamp']), later);
    await home.pass(50);
    expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP.replace('30 6', '30 7'), false]);
  });
});

test('an air purifier still switches itself off if its routine is edited during a run', async () => {
  const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });
  const run = { power: true, sceneId: 0, runningModeActive: true, runningMode: 6, duration: 60 };
  const task = { name: '', devices: ['purifier'], rooms: [], groups: [] };
  const routine = wakeup([], { tasks: [{ ...task, airPuvraTask: { ...run, powerOffOption: true } }] });
  store(routine);
  addRoutineToAllDevices(routine, []);
  await home.pass(50);
  purifier.slots.handle({ action: 'start', id: '201' });
  edit(routine, { dayOfWeek: [1] });
  await home.pass(50);
  expect(purifier.stored[201]).toBe('C 30 6 * * 0;rm 6 60;p 3600000;rm 0 0;');
  home.clock.advance(3_600_000);
  expect(purifier.executed).toEqual(['rm 6 60', 'rm 0 0']);
});

test('a routine that was created and removed while its lamp was busy is deleted', async () => {
  queueUserChange('lamp', 201); // an earlier routine with this number
  await home.pass(26);
  expect(lamp.takeCommands()).toEqual(['list', 'delete 201']);
  const routine = wakeup(['lamp']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  const moved = edit(routine, { tasks: [lampTask(['other'])] });
  home.store.dispatch(routineActions.deleteRoutine(201));
  deleteRoutineFromAllDevices(moved);
  await home.pass(30_000);
  expect([lamp.stored, isQueued()]).toEqual([{}, false]);
});

test('a change stays in the queue if the lamp disconnects halfway', async () => {
  const routine = wakeup(['lamp']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  await home.pass(50);
  lamp.overrideAnswer = (message) => {
    if (message.action === 'delete') home.connect(lamp, { status: 'offline' });
    return undefined;
  };
  edit(routine, { minute: 45 });
  await home.pass(3000);
  expect([lamp.stored, isQueued()]).toEqual([{}, true]);
});

test('a change made while the previous one is in flight is not lost', async () => {
  const routine = wakeup(['lamp']);
  store(routine);
  queueUserChange('lamp', 201);
  lamp.overrideAnswer = (message) => {
    if (message.action === 'put') {
      lamp.overrideAnswer = () => undefined;
      edit(routine, { hour: 9 });
    }
    return undefined;
  };
  await home.pass(5000);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP.replace('30 6', '30 9'), false]);
});

test('a lamp that was removed from a routine before receiving it doesn’t keep it', async () => {
  const routine = wakeup(['lamp']);
  queueUserChange('lamp', 202);
  await home.pass(11);
  expect(lamp.takeCommands()).toEqual(['list']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  edit(routine, { tasks: [lampTask(['elsewhere'])] });
  await home.pass(5000);
  expect([lamp.takeCommands().includes('put 201'), lamp.stored, isQueued()]).toEqual([true, {}, false]);
});

test('retries a full lamp only when something has changed', async () => {
  const first = wakeup(['lamp']);
  const second = wakeup(['lamp'], { id: 202 });
  store(first);
  store(second);
  addRoutineToAllDevices(first, []);
  await home.pass(50);
  queueUserChange('lamp', 202);
  await home.pass(60_000);
  expect(lamp.takeCommands().filter((command) => command === 'put 202')).toHaveLength(1);
  expect(isQueued(202)).toBe(true);

  home.store.dispatch(routineActions.deleteRoutine(201));
  deleteRoutineFromAllDevices(first);
  await home.pass(5000);
  expect([Object.keys(lamp.stored), isQueued(202)]).toEqual([['202'], false]);
});

test('notices that another phone filled a lamp and cleared it while the queue was paused', async () => {
  store(wakeup(['lamp'], { id: 202 }));
  queueUserChange('lamp', 202);
  lamp.overrideAnswer = ({ action }) => {
    if (action === 'put') lamp.slots.handle({ action, id: '203', commands: WAKEUP });
    return undefined;
  };
  const lookAgain = async () => {
    void routineState.fetchRoutineInfoList('lamp');
    await home.pass(20);
  };
  await home.pass(20);
  lamp.overrideAnswer = () => undefined;
  await lookAgain();
  lamp.slots.handle({ action: 'delete', id: '203' });
  await lookAgain();
  expect(lamp.stored).toEqual({});
  await home.pass(5000);
  expect(lamp.stored).toEqual({ 202: WAKEUP });
});

test('deletes routines that no longer belong on a lamp, even if they are already gone', async () => {
  store(wakeup(['lamp'], { id: 202, isEnabled: false }));
  store(wakeup(['elsewhere'], { id: 203 }));
  lamp.slots.handle({ action: 'put', id: '203', commands: WAKEUP });
  for (const id of [201, 202, 203]) queueUserChange('lamp', id);
  await home.pass(5000);
  expect([lamp.stored, home.record('lamp').routinesRequireUpdate]).toEqual([{}, []]);
  expect(home.record('lamp').routinesRequireUpdateSince).toBeUndefined();
  expect(lamp.takeCommands().filter((command) => command.startsWith('put'))).toEqual([]);
});

test('a lamp routine for a room is not sent to its purifier, which may have a separate task', async () => {
  const purifier = home.addDevice('purifier', { productId: '@tovra.cleaning.airpurifier1' });
  const routine = wakeup(['lamp', 'purifier']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  queueUserChange('purifier', 201);
  await home.pass(5000);
  expect([lamp.stored[201], purifier.stored]).toEqual([WAKEUP, {}]);
  expect(home.record('purifier').routinesRequireUpdate).toEqual([]);

  const ownTask = {
    ...lampTask(['purifier']),
    lampTask: undefined,
    airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false },
  };
  edit(routine, { tasks: [...routine.tasks, ownTask] });
  await home.pass(5000);
  expect(purifier.stored).toEqual({ 201: 'C 30 6 * * 0,1,2,3,4;rm 0 0;' });
});

test.each([
  ['at home', 'Europe/Berlin'],
  ['in Vienna', 'Europe/Vienna'],
  ['in New York', 'America/New_York'],
  ['in Athens', 'Europe/Athens'],
])('a lamp that keeps UTC runs routines by its home’s clock, even if edited %s', async (_, place) => {
  vi.stubEnv('TZ', place);
  const old = home.addDevice('old', { hardwareRevision: '1', timezone: 'CET-1CEST,M3.5.0,M10.5.0/3' });
  const routine = wakeup(['lamp', 'old']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  await home.pass(50);
  expect(old.stored[201]).toMatch(/^C 30 4 /);
  edit(routine, { hour: 7 });
  await home.pass(50);
  expect(old.stored[201]).toMatch(/^C 30 5 /);

  // An older app has sent the routine with the time of another place, and another phone reports that.
  old.slots.handle({ action: 'put', id: '201', commands: WAKEUP.replace('30 6', '30 12') });
  const routineClocks = { 201: { timeZone: 'America/Bogota', utcOffset: -300 } };
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'old', routineClocks }));
  await home.pass(5000);
  expect(old.stored[201]).toMatch(/^C 30 5 /);

  // The app stays open until the clocks go back, at 01:00 UTC. The phone's clock is a few seconds fast.
  lamp.takeCommands();
  vi.setSystemTime(new Date('2026-10-25T00:50:00Z'));
  updateCloudTime(new Date(Date.now() - 5000).toUTCString(), Date.now());
  await home.pass(20 * 60_000);
  expect(old.stored[201]).toMatch(/^C 30 6 /);
  expect(lamp.takeCommands()).toEqual([]);
});

test('deletes a routine that a phone whose clock is far ahead has switched off', async () => {
  lamp.slots.handle({ action: 'put', id: '201', commands: WAKEUP });
  store(wakeup(['lamp'], { isEnabled: false }));
  const inAnHour = Date.now() + 3_600_000;
  home.store.dispatch(
    deviceActions.updateDevice({
      localDeviceId: 'lamp',
      routinesRequireUpdate: [201],
      routinesRequireUpdateSince: inAnHour,
    }),
  );
  await home.pass(5000);
  expect([lamp.stored, isQueued()]).toEqual([{}, false]);
});

test('an edit replaces the old version on all lamps at once, and deletes it from lamps that were removed', async () => {
  const lamps = ['one', 'two', 'three'].map((id) => home.addDevice(id));
  const routine = wakeup(['one', 'two']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  await home.pass(50);
  for (const each of lamps) each.takeCommands();
  edit(routine, { hour: 7, tasks: [lampTask(['two', 'three'])] });
  await home.pass(50);
  const later = { 201: WAKEUP.replace('30 6', '30 7') };
  expect(lamps.map(({ stored }) => stored)).toEqual([{}, later, later]);
  expect(lamps[1]!.takeCommands().slice(0, 2)).toEqual(['delete 201', 'put 201']);
});

test('calculates the free slots of a lamp that can’t count them, and requests the number from one that can', async () => {
  const old = home.addDevice('old', {
    hardwareRevision: '1',
    firmwareVersion: 'V1.0.0.0',
    openSlotCount: 16,
  });
  const routine = wakeup(['old'], { tasks: [lampTask(['old']), lampTask(['lamp', 'old'])] });
  store(routine);
  queueUserChange('old', 201);
  home.store.dispatch({ type: 'devices/updateDevice', payload: { localDeviceId: 'lamp', openSlotCount: 0 } });
  queueUserChange('lamp', 201);
  await home.pass(5000);
  expect(home.record('old').openSlotCount).toBe(14);
  expect(old.takeCommands()).not.toContain('count');
  expect(home.record('lamp').openSlotCount).toBe(5);
});
