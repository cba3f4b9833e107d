import { expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createAirPurifier, createColourLamp, createVacuum } from '#/devices/testing/deviceRecords';
import { buildShortcut, type Presets, type ShortcutDraft } from './buildShortcut';

// A shortcut sends one command to a device. The editor offers more choices than fit into it.

const ORANGE = { id: 1, color: '#FF8000' };
const WARM_WHITE = { id: 2, kelvin: 2700 };

/** Returns the command that a shortcut for this device sends after these choices in the editor. */
function buildCommand(device: DeviceRecord, choices: object) {
  const entities = { selectedDevices: [device], selectedDeviceGroups: [] };
  const presets = { colors: [ORANGE], temperatures: [WARM_WHITE] } as unknown as Presets;
  return buildShortcut({ entities, ...choices } as unknown as ShortcutDraft, presets, 'Title')?.userInfo;
}

/** What the editor shows for a lamp before the user changes anything. */
const newLamp = { power: true, brightness: 50, brightnessActive: false };
it.each([
  [
    'switches the lamp on if nothing else is chosen',
    { lamp: newLamp, command: { msgKey: 'status', value: 'on' } },
  ],
  [
    'only switches the lamp off, even if a brightness is chosen',
    {
      lamp: { ...newLamp, power: false, brightnessActive: true },
      command: { msgKey: 'status', value: 'off' },
    },
  ],
  [
    'sets a colour with its brightness',
    {
      lamp: { ...newLamp, colorId: ORANGE.id, brightnessActive: true },
      command: { msgKey: 'color', value: { red: 255, green: 128, blue: 0 }, option: 50 },
    },
  ],
  [
    'sets only the white if no brightness is chosen',
    { lamp: { ...newLamp, temperatureId: WARM_WHITE.id }, command: { msgKey: 'temperature', value: 2700 } },
  ],
])('a shortcut for a lamp %s', (_, { lamp, command }) => {
  expect(buildCommand(createColourLamp('lamp'), { lamp })).toEqual({
    id: 'lamp',
    entityType: 'device',
    ...command,
  });
});

const SMART = 3;
const GO_TO_DOCK = 9;
/** The mode and suction power of a vacuum that neither starts nor goes to its dock. */
const smartVacuum = {
  vacuumCleanerStart: false,
  vacuumCleanerDockStatus: false,
  vacuumCleanerMode: SMART,
  vacuumCleanerSuctionPower: 2,
};
it.each([
  [
    'stops the vacuum if neither "Start" nor "Dock" is on',
    { vacuum: smartVacuum, command: { msgKey: 'cleaning', value: 'off' } },
  ],
  [
    'starts the chosen mode with the chosen suction power',
    {
      vacuum: { ...smartVacuum, vacuumCleanerStart: true },
      command: { msgKey: 'workingmode', value: SMART, option: 2 },
    },
  ],
  [
    'sets only the suction power if no mode is chosen',
    {
      vacuum: { ...smartVacuum, vacuumCleanerStart: true, vacuumCleanerMode: undefined },
      command: { msgKey: 'suction', value: 2 },
    },
  ],
  [
    'sends the vacuum to its dock, whatever the mode',
    {
      vacuum: { ...smartVacuum, vacuumCleanerDockStatus: true },
      command: { msgKey: 'workingmode', value: GO_TO_DOCK },
    },
  ],
])('a shortcut for a vacuum %s', (_, { vacuum, command }) => {
  expect(buildCommand(createVacuum('vacuum'), { vacuum })).toEqual({
    id: 'vacuum',
    entityType: 'device',
    ...command,
  });
});

// The editor and the purifier use different numbers for the same modes.
const inEditor = { FAN_LEVEL_2: 3, PET_MODE: 7 };
const inPurifier = { FAN_MODE: 0, PET_MODE: 3 };
it.each([
  [
    'sets level 2 of the fan',
    {
      airPuvra: { power: true, runningModeActive: true, runningMode: inEditor.FAN_LEVEL_2 },
      command: { msgKey: 'run_mode', value: inPurifier.FAN_MODE, option: 2 },
    },
  ],
  [
    'sets the mode for pets',
    {
      airPuvra: { power: true, runningModeActive: true, runningMode: inEditor.PET_MODE },
      command: { msgKey: 'run_mode', value: inPurifier.PET_MODE },
    },
  ],
  [
    'switches the purifier off, even if a scenario is chosen',
    { airPuvra: { power: false, sceneId: 204 }, command: { msgKey: 'status', value: 'off' } },
  ],
])('a shortcut for an air purifier %s', (_, { airPuvra, command }) => {
  expect(buildCommand(createAirPurifier('purifier'), { airPuvra })).toEqual({
    id: 'purifier',
    entityType: 'device',
    ...command,
  });
});
