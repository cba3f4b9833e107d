import { expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createAirPurifier, createColourLamp, createVacuum } from '#/devices/testing/deviceRecords';
import { buildShortcut, type Presets, type ShortcutDraft } from './buildShortcut';

// A shortcut sends one command to a device. The editor offers more choices than fit into it.

const ORANGE = { id: 1, color: '#FF8000' };
const WARM_WHITE = { id: 2, kelvin: 2700 };
const presets = { colors: [ORANGE], temperatures: [WARM_WHITE] } as unknown as Presets;

/** Expects that a shortcut with these choices sends exactly this command to the device. */
function expectCommand(device: DeviceRecord, choices: Partial<ShortcutDraft>, command: object) {
  const entities = { selectedDevices: [device], selectedDeviceGroups: [] };
  const shortcut = buildShortcut({ entities, ...choices } as ShortcutDraft, presets, 'Title');
  expect(shortcut?.userInfo).toEqual({ id: device.localDeviceId, entityType: 'device', ...command });
}

it.each<[string, { choices: Partial<ShortcutDraft['lamp']>; command: object }]>([
  [
    'switches the lamp on if nothing else is chosen',
    { choices: { power: true }, command: { msgKey: 'status', value: 'on' } },
  ],
  [
    'only switches the lamp off, even if a brightness is chosen',
    {
      choices: { power: false, brightnessActive: true, brightness: 50 },
      command: { msgKey: 'status', value: 'off' },
    },
  ],
  [
    'sets a colour with its brightness',
    {
      choices: { colorId: ORANGE.id, brightnessActive: true, brightness: 50 },
      command: { msgKey: 'color', value: { red: 255, green: 128, blue: 0 }, option: 50 },
    },
  ],
  [
    'sets only the white if no brightness is chosen',
    { choices: { temperatureId: WARM_WHITE.id }, command: { msgKey: 'temperature', value: 2700 } },
  ],
])('a shortcut for a lamp %s', (_, { choices, command }) => {
  const lamp = { power: true, brightness: 50, brightnessActive: false, ...choices } as ShortcutDraft['lamp'];
  expectCommand(createColourLamp('lamp'), { lamp }, command);
});

const SMART = 3;
const GO_TO_DOCK = 9;
it.each<[string, { choices: Partial<ShortcutDraft['vacuum']>; command: object }]>([
  [
    'stops the vacuum if neither "Start" nor "Dock" is on',
    {
      choices: { vacuumCleanerMode: SMART, vacuumCleanerSuctionPower: 2 },
      command: { msgKey: 'cleaning', value: 'off' },
    },
  ],
  [
    'starts the chosen mode with the chosen suction power',
    {
      choices: { vacuumCleanerStart: true, vacuumCleanerMode: SMART, vacuumCleanerSuctionPower: 2 },
      command: { msgKey: 'workingmode', value: SMART, option: 2 },
    },
  ],
  [
    'sets only the suction power if no mode is chosen',
    {
      choices: { vacuumCleanerStart: true, vacuumCleanerSuctionPower: 2 },
      command: { msgKey: 'suction', value: 2 },
    },
  ],
  [
    'sends the vacuum to its dock, whatever the mode',
    {
      choices: { vacuumCleanerDockStatus: true, vacuumCleanerMode: SMART, vacuumCleanerSuctionPower: 2 },
      command: { msgKey: 'workingmode', value: GO_TO_DOCK },
    },
  ],
])('a shortcut for a vacuum %s', (_, { choices, command }) => {
  const vacuum = { vacuumCleanerStart: false, vacuumCleanerDockStatus: false, ...choices };
  expectCommand(createVacuum('vacuum'), { vacuum }, command);
});

// The editor and the purifier use different numbers for the same modes.
const inEditor = { FAN_LEVEL_2: 3, PET_MODE: 7 };
const inPurifier = { FAN_MODE: 0, PET_MODE: 3 };
it.each<[string, { choices: Partial<ShortcutDraft['airPuvra']>; command: object }]>([
  [
    'sets level 2 of the fan',
    {
      choices: { runningMode: inEditor.FAN_LEVEL_2 },
      command: { msgKey: 'run_mode', value: inPurifier.FAN_MODE, option: 2 },
    },
  ],
  [
    'sets the mode for pets',
    {
      choices: { runningMode: inEditor.PET_MODE },
      command: { msgKey: 'run_mode', value: inPurifier.PET_MODE },
    },
  ],
  [
    'switches the purifier off, even if a scenario is chosen',
    { choices: { power: false, sceneId: 204 }, command: { msgKey: 'status', value: 'off' } },
  ],
])('a shortcut for an air purifier %s', (_, { choices, command }) => {
  const airPuvra = { power: true, runningModeActive: true, powerOffOption: false, ...choices };
  expectCommand(createAirPurifier('purifier'), { airPuvra }, command);
});
