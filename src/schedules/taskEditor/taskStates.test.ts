import { describe, expect, test } from 'vitest';
import { customColors } from '#/core/appConfig/customColors';
import { customTemperatures } from '#/core/appConfig/customTemperatures';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { buildScheduleTask } from '../buildScheduleTask';
import { airPuvraActions, airPuvraReducer, generateAirPuvraInitialState } from './airPuvraTaskState';
import { entityActions, entityReducer, generateEntityInitialState } from './entitySelectionState';
import { generateLampInitialState, lampActions, lampReducer } from './lampTaskState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';
import { generateVacuumInitialState, vacuumActions, vacuumCleanerReducer } from './vacuumTaskState';

const { EDIT_TASK, SIRI } = TaskEditLocation;
const { AUTOMATION_EDIT_ACTION: ACTION, AUTOMATION_EDIT_TRIGGER: TRIGGER } = TaskEditLocation;
const { AUTOMATION_EDIT_CONDITION: CONDITION } = TaskEditLocation;

const stored = (state: DeviceServiceState, ids: string[] = []): TaskEditParams => {
  const device = {
    entityInfo: ids.map((localDeviceId) => ({ localDeviceId, productId: ProductIds.E27 })),
    service: { state, deviceType: '' },
  };
  return { action: device, trigger: { device }, condition: { device } };
};
const taskOf = (parts: Partial<ScheduleTask>): TaskEditParams => ({
  task: { name: '', devices: [], rooms: [], groups: [], ...parts },
});
const lamp = (location: TaskEditLocation, params: TaskEditParams) =>
  generateLampInitialState(location, params, customColors, customTemperatures);

describe('lamps', () => {
  test('a task starts with its saved values, a new one with half the brightness', () => {
    expect(lamp(EDIT_TASK, {})).toEqual({ power: true, brightness: 50 });
    const off = { lampTask: { power: false, brightness: 0, sceneId: 0 } };
    expect(lamp(EDIT_TASK, taskOf(off))).toEqual({ power: false, brightness: 50 });
    const scene = { lampTask: { power: true, brightness: 30, sceneId: 105 } };
    expect(lamp(EDIT_TASK, taskOf(scene))).toEqual(scene.lampTask);
  });

  test('an automation selects the presets of its colour and white', () => {
    const red = { red: 255, green: 0, blue: 0 };
    expect(lamp(CONDITION, stored({ status: 'on', color: red }))).toMatchObject({ colorId: 300 });
    expect(lamp(TRIGGER, stored({ temperature: 4000 }))).toMatchObject({ power: true, temperatureId: 502 });
    expect(lamp(ACTION, stored({ color: { ...red, red: -1 } })).colorId).toBeUndefined();
  });

  test('only an action has fade times, and keeps its option', () => {
    const option = { offset: '5', status: 'on' };
    const state = { status: 'off', brightness: { percentage: 7 }, fade: { out: 300 }, option } as const;
    const seen = { power: false, brightness: 7, brightnessActive: true };
    expect(lamp(TRIGGER, stored(state))).toEqual(seen);
    expect(lamp(ACTION, stored(state))).toEqual({
      ...seen,
      fadeIn: 0,
      fadeOut: 300,
      option,
      optionActive: true,
    });
    expect(lamp(ACTION, stored({}))).toMatchObject({ brightnessActive: false, optionActive: false });
  });
});

test.each<
  [string, TaskEditLocation, TaskEditParams, [start: boolean, dock: boolean, mode?: number, suction?: number]]
>([
  ['a new task', EDIT_TASK, {}, [true, false]],
  ['a task that docks', EDIT_TASK, taskOf({ vacuumCleanerTask: { dock: true } }), [false, true]],
  [
    'a task that cleans',
    EDIT_TASK,
    taskOf({ vacuumCleanerTask: { start: true, mode: 6, suctionPower: 1 } }),
    [true, false, 6, 1],
  ],
  ['a shortcut', SIRI, {}, [false, false, 3, 3]],
  ['an action that docks', ACTION, stored({ working_mode: 9 }), [false, true, 9]],
  ['a trigger for docking', TRIGGER, stored({ working_mode: 9, cleaning: 'on' }), [false, true, 9]],
  [
    'a condition',
    CONDITION,
    stored({ working_mode: 2, cleaning: 'on', suction_power: 4 }),
    [true, false, 2, 4],
  ],
])('the vacuum fields start with the values of %s', (_, location, params, expected) => {
  const state = generateVacuumInitialState(location, params);
  expect([
    state.vacuumCleanerStart,
    state.vacuumCleanerDockStatus,
    state.vacuumCleanerMode,
    state.vacuumCleanerSuctionPower,
  ]).toEqual([...expected, undefined, undefined].slice(0, 4));
});

test.each<[string, TaskEditLocation, TaskEditParams, object]>([
  ['a new task', EDIT_TASK, {}, { power: true, duration: 10, runningModeActive: false }],
  ['an action with a mode', ACTION, stored({ run_mode: 2 }), { runningMode: 6, runningModeActive: true }],
  ['a trigger with a fan level', TRIGGER, stored({ run_mode: 0, p_level: 1 }), { runningMode: 2 }],
  ['an "off" action', ACTION, stored({ status: 'off' }), { power: false, runningModeActive: false }],
  [
    'a condition',
    CONDITION,
    stored({ status: 'off', run_mode: 2 }),
    { power: true, runningModeActive: false },
  ],
])('the air purifier fields start with the values of %s', (_, location, params, expected) => {
  expect(generateAirPuvraInitialState(location, params)).toMatchObject(expected);
});

test('the initial selection leaves out what was removed, and finds rooms by their devices', () => {
  const device = (localDeviceId: string): DeviceRecord => ({ localDeviceId, productId: ProductIds.E27 });
  const [a, b] = [device('a'), device('b')];
  const vacuum = { ...device('vacuum'), productId: ProductIds.ZR2 };
  const room = (id: string, ...devices: DeviceRecord[]) => ({
    id,
    name: id,
    icon: '',
    type: 'room' as const,
    devices,
  });
  const home = {
    devices: { a, b, vacuum },
    rooms: [room('both', a, b), room('empty'), room('one', a), room('mixed', a, vacuum)],
    deviceGroups: [],
  };
  const idsOf = (location: TaskEditLocation, params: TaskEditParams) => {
    const { selectedDevices, selectedRooms } = generateEntityInitialState(location, home, params);
    return [selectedDevices.map(({ localDeviceId }) => localDeviceId), selectedRooms.map(({ id }) => id)];
  };
  expect(idsOf(EDIT_TASK, {})).toEqual([[], []]);
  const task = taskOf({ devices: ['b', 'gone', 'constructor', 'a'], rooms: ['both', 'gone'] });
  expect(idsOf(EDIT_TASK, task)).toEqual([['b', 'a'], ['both']]);
  expect(idsOf(EDIT_TASK, taskOf({ devices: ['a'], rooms: ['both'] }))).toEqual([['a'], []]); // "b" was added
  expect(idsOf(EDIT_TASK, taskOf({ devices: ['a'], rooms: ['mixed'] }))).toEqual([['a'], ['mixed']]);
  expect(idsOf(EDIT_TASK, taskOf({ devices: ['b'], rooms: ['mixed'] }))).toEqual([['b'], []]);
  expect(idsOf(ACTION, stored({}, ['a', 'gone']))).toEqual([['a'], ['one']]);
  expect(idsOf(CONDITION, stored({}, ['b', 'a']))).toEqual([
    ['b', 'a'],
    ['both', 'one'],
  ]);
});

test('a field’s action changes only that field, and a saved task opens unchanged', () => {
  const vacuum = vacuumCleanerReducer(generateVacuumInitialState(EDIT_TASK, {}), vacuumActions.setMode(4));
  expect(vacuumCleanerReducer(vacuum, lampActions.setBrightness(3))).toBe(vacuum);
  const device = { localDeviceId: 'v', productId: ProductIds.ZR2, name: 'Puvra' };
  let entities = generateEntityInitialState(EDIT_TASK, { devices: {}, rooms: [], deviceGroups: [] }, {});
  entityActions.setSelectedDevices((action) => {
    entities = entityReducer(entities, action);
  })([device]);
  const task = buildScheduleTask({
    lamp: lampReducer(lamp(EDIT_TASK, {}), lampActions.setPower(false)),
    airPuvra: airPuvraReducer(generateAirPuvraInitialState(EDIT_TASK, {}), airPuvraActions.setDuration(0)),
    vacuum,
    entities,
  });
  expect(task).toMatchObject({ name: 'Puvra', devices: ['v'], vacuumCleanerTask: { start: true, mode: 4 } });
  expect(generateVacuumInitialState(EDIT_TASK, { task })).toEqual(vacuum);
});
