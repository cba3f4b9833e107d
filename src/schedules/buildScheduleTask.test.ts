import { expect, test } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { composeSelectionName } from '#/devices/composeSelectionName';
import { buildScheduleTask, type TaskEditorStates } from './buildScheduleTask';

const device = (localDeviceId: string, productId: string = ProductIds.E27) => ({
  localDeviceId,
  productId,
  name: `Lamp ${localDeviceId}`,
});
const kitchen = {
  id: 'r',
  name: 'Kitchen',
  icon: '',
  type: 'room' as const,
  devices: [device('A'), device('B')],
};
const window = { id: 'g', name: 'Window', type: 'group' as const, devices: [device('A')] };

/** Returns the state of an editor in which every field has been set. */
const choices = (productId: string, change: Partial<TaskEditorStates> = {}): TaskEditorStates => ({
  lamp: { power: true, brightness: 40, sceneId: 105 },
  vacuum: {
    vacuumCleanerStart: true,
    vacuumCleanerDockStatus: false,
    vacuumCleanerMode: 3,
    vacuumCleanerSuctionPower: 2,
  },
  airPuvra: {
    power: true,
    sceneId: 201,
    runningModeActive: false,
    runningMode: 5,
    duration: 10,
    powerOffOption: true,
  },
  entities: { selectedDevices: [device('A', productId)], selectedRooms: [], selectedDeviceGroups: [] },
  ...change,
});
const partsOf = (productId: string, change?: Partial<TaskEditorStates>) => {
  const { name, devices, rooms, groups, ...parts } = buildScheduleTask(choices(productId, change));
  return parts;
};

test('the name of a task has rooms and groups in place of their devices', () => {
  const devices = [device('A'), device('B'), device('C')];
  expect(composeSelectionName(devices, [kitchen], [window])).toBe('Kitchen, Window, Lamp C');
  expect(composeSelectionName([], [], [])).toBe('please select');
  const entities = { selectedDevices: devices, selectedRooms: [kitchen], selectedDeviceGroups: [] };
  expect(buildScheduleTask(choices('', { entities }))).toMatchObject({
    name: 'Kitchen, Lamp C',
    devices: ['A', 'B', 'C'],
    rooms: ['r'],
    groups: [],
  });
});

test('stores only what applies to the type of the first device', () => {
  const { lamp, vacuum, airPuvra } = choices('');
  const off = { lamp: { ...lamp, power: false }, airPuvra: { ...airPuvra, power: false } };
  expect(partsOf(ProductIds.E27)).toStrictEqual({ lampTask: lamp });
  expect(partsOf(ProductIds.E27, off)).toStrictEqual({
    lampTask: { power: false, brightness: 0, sceneId: 0 },
  });

  const stop = { vacuum: { ...vacuum, vacuumCleanerStart: false } };
  const dock = { vacuum: { ...vacuum, vacuumCleanerDockStatus: true } };
  expect(partsOf(ProductIds.ZR2)).toStrictEqual({
    vacuumCleanerTask: { start: true, mode: 3, suctionPower: 2 },
  });
  expect(partsOf(ProductIds.ZR2, stop)).toStrictEqual({ vacuumCleanerTask: { start: false } });
  expect(partsOf(ProductIds.ZR2, dock)).toStrictEqual({ vacuumCleanerTask: { dock: true } });

  expect(partsOf(ProductIds.AIR_PUVRA)).toStrictEqual({ airPuvraTask: airPuvra });
  const { duration, runningMode, ...rest } = airPuvra;
  expect(partsOf(ProductIds.AIR_PUVRA, { airPuvra: { ...rest, duration: 0 } })).toStrictEqual({
    airPuvraTask: rest,
  });
  expect(partsOf(ProductIds.AIR_PUVRA, off)).toStrictEqual({
    airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false },
  });
  expect(partsOf(ProductIds.PET_WATER_FOUNTAIN)).toStrictEqual({});
});
