import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { learnHomeTime } from '#/core/homeTime';
import { deviceActions } from '#/devices/devicesSlice';
import { effectActions } from '#/devices/effects/effectsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { lampTask, wakeup } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { routineState } from './routineState';
import { checkSlot, queueSlot } from './slotQueue';

let home: TestHome;
let lamp: TestDevice;
let worker: RoutineQueueWorker;

const WAKEUP = 'C 30 6 * * 0,1,2,3,4;s 1;gbr 127 500;p 500;';
const { addRoutineToAllDevices, deleteRoutineFromAllDevices, updateRoutineOnAllDevices } = routineState;
const store = (routine: ReturnType<typeof wakeup>) =>
  home.store.dispatch(routineActions.updateRoutine(routine));
const isQueued = (id = 201) => !!home.record('lamp').routinesRequireUpdate?.includes(id);

/** As the form does it. */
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

test('a routine reaches a lamp at once, and one that was unplugged within seconds of its return', async () => {
  const routine = wakeup(['lamp']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  await home.pass(50);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP, false]);

  home.connect(lamp, { status: 'unreachable' });
  const later = edit(routine, { hour: 7 });
  await home.pass(60_000);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP, true]);
  lamp.takeOrders();
  home.connect(lamp);
  await home.pass(3000);
  expect(lamp.takeOrders()).toEqual(['list', 'delete 201', 'put 201']);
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
])('repeats a change whose "%s" is answered with %j until the lamp holds it', async (action, answer) => {
  const routine = wakeup(['lamp']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  await home.pass(50);
  lamp.interfere = (message) => (message.action === action ? answer : undefined);
  edit(routine, { minute: 45 });
  await home.pass(30_000);
  expect(isQueued()).toBe(true);
  lamp.interfere = () => undefined;
  await home.pass(60_000);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP.replace('30 6', '45 6'), false]);
});

test('asks the cloud ever more seldom about a lamp that refuses a routine, and anew with the next order', async () => {
  const routine = wakeup(['lamp']);
  store(routine);
  lamp.interfere = ({ action }) => (action === 'put' ? { type: 'error', error: 'Busy' } : undefined);
  queueSlot('lamp', 201);
  await home.pass(600_000);
  expect(vi.mocked(cloudService.syncDataFromCloud).mock.calls.length).toBeLessThan(15);
  lamp.interfere = () => undefined;
  queueSlot('lamp', 201);
  await home.pass(1500);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP, false]);
});

test.each<[string, DeviceMessage | null]>([
  ['says nothing', null],
  [
    'names a slot that makes no sense',
    { type: 'routine_list', routines: [{ id: { toString: 1 } }, { id: 5 }] },
  ],
])('a lamp that %s when it is asked for its slots gets its routines all the same', async (_, answer) => {
  lamp.interfere = ({ action }) => (action === 'list' ? answer : undefined);
  store(wakeup(['lamp']));
  queueSlot('lamp', 201);
  await home.pass(5000);
  lamp.interfere = () => undefined;
  await home.pass(15_000);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP, false]);
});

describe('while the cloud is away', () => {
  beforeEach(() => void vi.mocked(cloudService.syncDataFromCloud).mockRejectedValue(new Error('offline')));

  test.each([
    ['', () => {}],
    [', whatever a list has said of it before', () => checkSlot('lamp', 201)],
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

  /** As the phone has stored it. */
  const restoreQueue = () => {
    lamp.slots.handle({ action: 'put', id: '250', commands: WAKEUP });
    const update = { localDeviceId: 'lamp', routinesRequireUpdate: [250], routinesRequireUpdateSince: 1 };
    home.store.dispatch(deviceActions.updateDevice(update));
  };

  test('an order from before the start waits for what others have made of the slot', async () => {
    restoreQueue();
    await home.pass(60_000);
    expect(lamp.stored).toEqual({ 250: WAKEUP });
    vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {} });
    await home.pass(60_000);
    expect(lamp.stored).toEqual({});
  });

  test('one that nobody else can know of reaches the lamp all the same', async () => {
    const removal = { kind: 'removed' as const, parts: { '': '' } };
    home.store.dispatch(settingsSyncActions.noteOwnChanges({ routines: { 250: removal } }));
    restoreQueue();
    await home.pass(5000);
    expect(lamp.stored).toEqual({});
  });
});

test('an order that a lamp is slow to answer survives the end of the app', async () => {
  const old = wakeup(['lamp']);
  store(old);
  addRoutineToAllDevices(old, []);
  await home.pass(50);
  lamp.interfere = () => null;
  home.store.dispatch(routineActions.deleteRoutine(old.id));
  deleteRoutineFromAllDevices(old);
  // The next one gets the number that is free now, so the lamp's list tells nothing.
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

  test('it plays on when it learns the alarm anew', async () => {
    store(later);
    checkSlot('lamp', 201);
    await home.pass(5000);
    expect([lamp.stored[201], isQueued(), isPlaying()]).toEqual([
      WAKEUP.replace('30 6', '30 7'),
      false,
      true,
    ]);
  });

  test('it plays no scene on that was removed', async () => {
    home.store.dispatch(effectActions.deleteEffect(100));
    edit(wakeup(['lamp']), later);
    await home.pass(50);
    expect(isPlaying()).toBe(false);
  });

  test('it gets a new version also if it takes none beside the old one', async () => {
    lamp.interfere = ({ action }) =>
      action === 'put' && lamp.stored[201] ? { type: 'error', error: 'No routine slots left' } : undefined;
    edit(wakeup(['lamp']), later);
    await home.pass(50);
    expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP.replace('30 6', '30 7'), false]);
  });
});

test('a routine that came and went while its lamp was busy does not stay there', async () => {
  queueSlot('lamp', 201); // an earlier one with this number
  await home.pass(26);
  expect(lamp.takeOrders()).toEqual(['list', 'delete 201']);
  const routine = wakeup(['lamp']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  const moved = edit(routine, { tasks: [lampTask(['other'])] });
  home.store.dispatch(routineActions.deleteRoutine(201));
  deleteRoutineFromAllDevices(moved);
  await home.pass(30_000);
  expect([lamp.stored, isQueued()]).toEqual([{}, false]);
});

test('a lamp that loses its link half way keeps the change in its queue', async () => {
  const routine = wakeup(['lamp']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  await home.pass(50);
  lamp.interfere = (message) => {
    if (message.action === 'delete') home.connect(lamp, { status: 'offline' });
    return undefined;
  };
  edit(routine, { minute: 45 });
  await home.pass(3000);
  expect([lamp.stored, isQueued()]).toEqual([{}, true]);
});

test('a change made while the one before is on its way is not lost', async () => {
  const routine = wakeup(['lamp']);
  store(routine);
  queueSlot('lamp', 201);
  lamp.interfere = (message) => {
    if (message.action === 'put') {
      lamp.interfere = () => undefined;
      edit(routine, { hour: 9 });
    }
    return undefined;
  };
  await home.pass(5000);
  expect([lamp.stored[201], isQueued()]).toEqual([WAKEUP.replace('30 6', '30 9'), false]);
});

test('a lamp that left a routine before the order to store it went out does not keep it', async () => {
  const routine = wakeup(['lamp']);
  queueSlot('lamp', 202);
  await home.pass(11);
  expect(lamp.takeOrders()).toEqual(['list']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  edit(routine, { tasks: [lampTask(['elsewhere'])] });
  await home.pass(5000);
  expect([lamp.takeOrders().includes('put 201'), lamp.stored, isQueued()]).toEqual([true, {}, false]);
});

test('asks a full lamp again only when something has changed', async () => {
  const first = wakeup(['lamp']);
  const second = wakeup(['lamp'], { id: 202 });
  store(first);
  store(second);
  addRoutineToAllDevices(first, []);
  await home.pass(50);
  queueSlot('lamp', 202);
  await home.pass(60_000);
  expect(lamp.takeOrders().filter((order) => order === 'put 202')).toHaveLength(1);
  expect(isQueued(202)).toBe(true);

  home.store.dispatch(routineActions.deleteRoutine(201));
  deleteRoutineFromAllDevices(first);
  await home.pass(5000);
  expect([Object.keys(lamp.stored), isQueued(202)]).toEqual([['202'], false]);
});

test('notices that another phone filled a lamp and cleared it again while the queue rested', async () => {
  store(wakeup(['lamp'], { id: 202 }));
  queueSlot('lamp', 202);
  lamp.interfere = ({ action }) => {
    if (action === 'put') lamp.slots.handle({ action, id: '203', commands: WAKEUP });
    return undefined;
  };
  const lookAgain = async () => {
    void routineState.fetchRoutineInfoList('lamp');
    await home.pass(20);
  };
  await home.pass(20);
  lamp.interfere = () => undefined;
  await lookAgain();
  lamp.slots.handle({ action: 'delete', id: '203' });
  await lookAgain();
  expect(lamp.stored).toEqual({});
  await home.pass(5000);
  expect(lamp.stored).toEqual({ 202: WAKEUP });
});

test('takes off what no longer belongs there, and is content when it is gone already', async () => {
  store(wakeup(['lamp'], { id: 202, isEnabled: false }));
  store(wakeup(['elsewhere'], { id: 203 }));
  lamp.slots.handle({ action: 'put', id: '203', commands: WAKEUP });
  for (const id of [201, 202, 203]) queueSlot('lamp', id);
  await home.pass(5000);
  expect([lamp.stored, home.record('lamp').routinesRequireUpdate]).toEqual([{}, []]);
  expect(home.record('lamp').routinesRequireUpdateSince).toBeUndefined();
  expect(lamp.takeOrders().filter((order) => order.startsWith('put'))).toEqual([]);
});

test('a lamp routine for a whole room leaves the purifier in it alone, which may have a task of its own', async () => {
  const purifier = home.addDevice('purifier', { productId: '@tovra.cleaning.airpurifier1' });
  const routine = wakeup(['lamp', 'purifier']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  queueSlot('purifier', 201);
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
])('a lamp that keeps UTC runs a routine by the clock of its home, made and changed %s', async (_, place) => {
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

  // As an older app has left it on a journey, and another phone tells of it.
  old.slots.handle({ action: 'put', id: '201', commands: WAKEUP.replace('30 6', '30 12') });
  const routineClocks = { 201: { timeZone: 'America/Bogota', utcOffset: -300 } };
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'old', routineClocks }));
  await home.pass(5000);
  expect(old.stored[201]).toMatch(/^C 30 5 /);

  // The app stays open until the clocks are put back, at 01:00 UTC. The phone's own is ahead by some seconds.
  lamp.takeOrders();
  vi.setSystemTime(new Date('2026-10-25T00:50:00Z'));
  learnHomeTime(new Date(Date.now() - 5000).toUTCString(), Date.now());
  await home.pass(20 * 60_000);
  expect(old.stored[201]).toMatch(/^C 30 6 /);
  expect(lamp.takeOrders()).toEqual([]);
});

test('takes a routine off that a phone with a clock far ahead has switched off', async () => {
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

test('an edit reaches all lamps at once, the old version first, and leaves those that it no longer names', async () => {
  const lamps = ['one', 'two', 'three'].map((id) => home.addDevice(id));
  const routine = wakeup(['one', 'two']);
  store(routine);
  addRoutineToAllDevices(routine, []);
  await home.pass(50);
  for (const each of lamps) each.takeOrders();
  edit(routine, { hour: 7, tasks: [lampTask(['two', 'three'])] });
  await home.pass(50);
  const later = { 201: WAKEUP.replace('30 6', '30 7') };
  expect(lamps.map(({ stored }) => stored)).toEqual([{}, later, later]);
  expect(lamps[1]!.takeOrders().slice(0, 2)).toEqual(['delete 201', 'put 201']);
});

test('counts the free slots of a lamp that cannot count, and asks one that can', async () => {
  const old = home.addDevice('old', {
    hardwareRevision: '1',
    firmwareVersion: 'V1.0.0.0',
    openSlotCount: 16,
  });
  const routine = wakeup(['old'], { tasks: [lampTask(['old']), lampTask(['lamp', 'old'])] });
  store(routine);
  queueSlot('old', 201);
  home.store.dispatch({ type: 'devices/updateDevice', payload: { localDeviceId: 'lamp', openSlotCount: 0 } });
  queueSlot('lamp', 201);
  await home.pass(5000);
  expect(home.record('old').openSlotCount).toBe(14);
  expect(old.takeOrders()).not.toContain('count');
  expect(home.record('lamp').openSlotCount).toBe(5);
});
