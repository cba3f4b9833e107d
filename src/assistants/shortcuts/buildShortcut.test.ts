import { describe, expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createAirPurifier, createColourLamp, createVacuum } from '#/devices/testing/deviceRecords';
import { buildShortcut, type Presets, type ShortcutDraft } from './buildShortcut';

const lamp = createColourLamp('lamp');
const vacuum = createVacuum('vacuum');
const purifier = createAirPurifier('purifier');

// Modes of a vacuum.
const SMART = 3;
const GO_TO_DOCK = 9;

const presets = {
  colors: [{ id: 1, color: '#0AC81E' }],
  temperatures: [{ id: 2, kelvin: 2700 }],
} as unknown as Presets;

/** The state of the editor before the user has chosen anything. */
const untouched = {
  lamp: { power: true, brightness: 50, brightnessActive: false },
  vacuum: {
    vacuumCleanerStart: false,
    vacuumCleanerDockStatus: false,
    vacuumCleanerMode: SMART,
    vacuumCleanerSuctionPower: 2,
  },
  airPuvra: { power: true, runningModeActive: false, powerOffOption: false },
};

// The command of a shortcut sets the property `msgKey` to `value`. `option` is a second setting: the brightness of a colour,
// the suction power of a vacuum's mode, or the level of a fan.

describe('a shortcut for a lamp sets', () => {
  it.each<[string, { choices: Partial<ShortcutDraft['lamp']>; command: object }]>([
    ['its power if nothing else is chosen', { choices: {}, command: { msgKey: 'status', value: 'on' } }],
    [
      'nothing but its power if that is off',
      { choices: { power: false, brightnessActive: true }, command: { msgKey: 'status', value: 'off' } },
    ],
    [
      'a colour and its brightness',
      {
        choices: { colorId: 1, brightnessActive: true },
        command: { msgKey: 'color', value: { red: 10, green: 200, blue: 30 }, option: 50 },
      },
    ],
    ['a white', { choices: { temperatureId: 2 }, command: { msgKey: 'temperature', value: 2700 } }],
  ])('%s', (_, { choices, command }) => {
    const shortcut = getShortcutFor(lamp, { ...untouched, lamp: { ...untouched.lamp, ...choices } });
    expect(shortcut).toEqual({ id: 'lamp', entityType: 'device', ...command });
  });
});

describe('a shortcut for a vacuum', () => {
  it.each<[string, { choices: Partial<ShortcutDraft['vacuum']>; command: object }]>([
    ['stops it by default', { choices: {}, command: { msgKey: 'cleaning', value: 'off' } }],
    [
      'starts the mode for smart cleaning by default, with its suction power',
      {
        choices: { vacuumCleanerStart: true },
        command: { msgKey: 'workingmode', value: SMART, option: 2 },
      },
    ],
    [
      'sets only the suction power if there is no mode',
      {
        choices: { vacuumCleanerStart: true, vacuumCleanerMode: undefined },
        command: { msgKey: 'suction', value: 2 },
      },
    ],
    [
      'sends it to its dock, whatever the mode',
      { choices: { vacuumCleanerDockStatus: true }, command: { msgKey: 'workingmode', value: GO_TO_DOCK } },
    ],
  ])('%s', (_, { choices, command }) => {
    const shortcut = getShortcutFor(vacuum, { ...untouched, vacuum: { ...untouched.vacuum, ...choices } });
    expect(shortcut).toEqual({ id: 'vacuum', entityType: 'device', ...command });
  });
});

// A purifier's modes have two numberings: that of scripts, which the editor uses, and that of `run_mode`.
const inScripts = { secondLevel: 3, pets: 7 };
const inRunMode = { anyLevel: 0, pets: 3 };

describe('a shortcut for an air purifier', () => {
  it.each<[string, { choices: Partial<ShortcutDraft['airPuvra']>; command: object }]>([
    [
      'sets the second level of the fan',
      {
        choices: { runningModeActive: true, runningMode: inScripts.secondLevel },
        command: { msgKey: 'run_mode', value: inRunMode.anyLevel, option: 2 },
      },
    ],
    [
      'sets the mode for pets',
      {
        choices: { runningModeActive: true, runningMode: inScripts.pets },
        command: { msgKey: 'run_mode', value: inRunMode.pets },
      },
    ],
    [
      'switches it off, even if a scene is chosen',
      { choices: { power: false, sceneId: 7 }, command: { msgKey: 'status', value: 'off' } },
    ],
  ])('%s', (_, { choices, command }) => {
    const airPuvra = { ...untouched.airPuvra, ...choices };
    const shortcut = getShortcutFor(purifier, { ...untouched, airPuvra });
    expect(shortcut).toEqual({ id: 'purifier', entityType: 'device', ...command });
  });
});

function getShortcutFor(device: DeviceRecord, choices: Omit<ShortcutDraft, 'entities'>) {
  const entities = { selectedDevices: [device], selectedDeviceGroups: [] };
  return buildShortcut({ entities, ...choices }, presets, 'Now')?.userInfo;
}
