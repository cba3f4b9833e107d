import { expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { buildShortcut, type ShortcutDraft } from './buildShortcut';

const record = (localDeviceId: string, productId: string) => ({ localDeviceId, productId }) as DeviceRecord;
const lamp = record('lamp', ProductIds.E27_RGB);
const vacuum = record('vacuum', '@tovra.cleaning.zr2');
const purifier = record('purifier', ProductIds.AIR_PUVRA);
const presets = {
  colors: [{ id: 1, color: '#0AC81E' }],
  temperatures: [{ id: 2, kelvin: 2700 }],
} as unknown as Parameters<typeof buildShortcut>[1];

const untouched = {
  lamp: { power: true, brightness: 50, brightnessActive: false },
  vacuum: {
    vacuumCleanerStart: false,
    vacuumCleanerDockStatus: false,
    vacuumCleanerMode: 3,
    vacuumCleanerSuctionPower: 3,
  },
  airPuvra: { power: true, runningModeActive: false, powerOffOption: false },
};

type Changes = { [Part in keyof typeof untouched]?: Partial<ShortcutDraft[Part]> };

// biome-ignore format: one shortcut a row
it.each<[DeviceRecord, Changes, string, unknown, number?]>([
  [lamp, {}, 'status', 'on'],
  [lamp, { lamp: { power: false, brightnessActive: true } }, 'status', 'off'],
  [lamp, { lamp: { colorId: 1, brightnessActive: true } }, 'color', { red: 10, green: 200, blue: 30 }, 50],
  [lamp, { lamp: { temperatureId: 2 } }, 'temperature', 2700],
  [vacuum, {}, 'cleaning', 'off'],
  [vacuum, { vacuum: { vacuumCleanerStart: true } }, 'workingmode', 3, 3],
  [vacuum, { vacuum: { vacuumCleanerStart: true, vacuumCleanerMode: undefined } }, 'suction', 3],
  [vacuum, { vacuum: { vacuumCleanerDockStatus: true } }, 'workingmode', 9],
  [purifier, { airPuvra: { runningModeActive: true, runningMode: 3 } }, 'run_mode', 0, 2],
  [purifier, { airPuvra: { runningModeActive: true, runningMode: 7 } }, 'run_mode', 3],
  [purifier, { airPuvra: { power: false, sceneId: 7 } }, 'status', 'off'],
])('%o with %j sets %s to %j', (device, changes, msgKey, value, option) => {
  const draft: ShortcutDraft = {
    entities: { selectedDevices: [device], selectedDeviceGroups: [] },
    lamp: { ...untouched.lamp, ...changes.lamp },
    vacuum: { ...untouched.vacuum, ...changes.vacuum },
    airPuvra: { ...untouched.airPuvra, ...changes.airPuvra },
  };
  expect(buildShortcut(draft, presets, 'Now')?.userInfo).toEqual({
    id: device.localDeviceId,
    entityType: 'device',
    msgKey,
    value,
    option,
  });
});
