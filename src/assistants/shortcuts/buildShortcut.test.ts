import { describe, expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createAirPurifier, createColourLamp, createVacuum } from '#/devices/testing/deviceRecords';
import { buildShortcut, type Presets, type ShortcutDraft } from './buildShortcut';

// The user chooses in an editor what a shortcut does, such as "switch the lamp on". The shortcut stores that as a command
// for the device, such as `{ msgKey: 'status', value: 'on' }`. Some commands have an `option`, such as the brightness of a
// colour.

interface Case<Fields> {
  choices: Partial<Fields>;
  command: { msgKey: string; value: unknown; option?: number };
}

describe('a shortcut for a lamp', () => {
  const GREEN = { id: 1, color: '#0AC81E' };
  const WARM_WHITE = { id: 2, kelvin: 2700 };
  const presets = { colors: [GREEN], temperatures: [WARM_WHITE] } as unknown as Presets;

  it.each<[string, Case<ShortcutDraft['lamp']>]>([
    [
      'switches the lamp on if nothing else is chosen',
      { choices: { power: true, brightnessActive: false }, command: { msgKey: 'status', value: 'on' } },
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
        choices: { power: true, colorId: GREEN.id, brightnessActive: true, brightness: 50 },
        command: { msgKey: 'color', value: { red: 10, green: 200, blue: 30 }, option: 50 },
      },
    ],
    [
      'sets only the white if no brightness is chosen',
      {
        choices: { power: true, temperatureId: WARM_WHITE.id, brightnessActive: false },
        command: { msgKey: 'temperature', value: 2700 },
      },
    ],
  ])('%s', (_, { choices, command }) => {
    const storedCommand = buildCommand(createColourLamp('lamp'), { lamp: choices }, presets);
    expect(storedCommand).toEqual({ id: 'lamp', entityType: 'device', ...command });
  });
});

describe('a shortcut for a vacuum', () => {
  // Modes of a vacuum.
  const SMART = 3;
  const GO_TO_DOCK = 9;

  const smartCleaning = { vacuumCleanerMode: SMART, vacuumCleanerSuctionPower: 2 };

  it.each<[string, Case<ShortcutDraft['vacuum']>]>([
    [
      'stops the vacuum if the switches "Start" and "Dock" are off, whatever the mode',
      {
        choices: { vacuumCleanerStart: false, vacuumCleanerDockStatus: false, ...smartCleaning },
        command: { msgKey: 'cleaning', value: 'off' },
      },
    ],
    [
      'starts the chosen mode with the chosen suction power',
      {
        choices: { vacuumCleanerStart: true, vacuumCleanerDockStatus: false, ...smartCleaning },
        command: { msgKey: 'workingmode', value: SMART, option: 2 },
      },
    ],
    [
      'sets only the suction power if no mode is chosen',
      {
        choices: { vacuumCleanerStart: true, vacuumCleanerDockStatus: false, vacuumCleanerSuctionPower: 2 },
        command: { msgKey: 'suction', value: 2 },
      },
    ],
    [
      'sends the vacuum to its dock, whatever the mode',
      {
        choices: { vacuumCleanerStart: false, vacuumCleanerDockStatus: true, ...smartCleaning },
        command: { msgKey: 'workingmode', value: GO_TO_DOCK },
      },
    ],
  ])('%s', (_, { choices, command }) => {
    const storedCommand = buildCommand(createVacuum('vacuum'), { vacuum: choices });
    expect(storedCommand).toEqual({ id: 'vacuum', entityType: 'device', ...command });
  });
});

describe('a shortcut for an air purifier', () => {
  // The editor and the purifier number the modes differently. For the purifier, all levels of its fan are mode 0.
  const FAN_LEVEL_2 = { inEditor: 3, inCommand: 0 };
  const PETS = { inEditor: 7, inCommand: 3 };
  const SCENARIO_FOR_BABIES = 204;

  it.each<[string, Case<ShortcutDraft['airPuvra']>]>([
    [
      'sets the fan to level 2',
      {
        choices: { power: true, runningModeActive: true, runningMode: FAN_LEVEL_2.inEditor },
        command: { msgKey: 'run_mode', value: FAN_LEVEL_2.inCommand, option: 2 },
      },
    ],
    [
      'sets the mode for pets',
      {
        choices: { power: true, runningModeActive: true, runningMode: PETS.inEditor },
        command: { msgKey: 'run_mode', value: PETS.inCommand },
      },
    ],
    [
      'switches the purifier off, even if a scenario is chosen',
      {
        choices: { power: false, sceneId: SCENARIO_FOR_BABIES },
        command: { msgKey: 'status', value: 'off' },
      },
    ],
  ])('%s', (_, { choices, command }) => {
    const storedCommand = buildCommand(createAirPurifier('purifier'), { airPuvra: choices });
    expect(storedCommand).toEqual({ id: 'purifier', entityType: 'device', ...command });
  });
});

interface ChoicesByKind {
  lamp?: Partial<ShortcutDraft['lamp']>;
  vacuum?: Partial<ShortcutDraft['vacuum']>;
  airPuvra?: Partial<ShortcutDraft['airPuvra']>;
}

/** Returns the command for these choices. All other fields are as in a new editor. */
function buildCommand(
  device: DeviceRecord,
  { lamp, vacuum, airPuvra }: ChoicesByKind,
  presets: Presets = { colors: [], temperatures: [] },
) {
  const draft: ShortcutDraft = {
    entities: { selectedDevices: [device], selectedDeviceGroups: [] },
    lamp: { power: true, brightness: 50, brightnessActive: false, ...lamp },
    vacuum: { vacuumCleanerStart: false, vacuumCleanerDockStatus: false, ...vacuum },
    airPuvra: { power: true, runningModeActive: false, powerOffOption: false, ...airPuvra },
  };
  return buildShortcut(draft, presets, 'Title')?.userInfo; // what the app receives when the shortcut is used
}
