import { expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createAirPurifier, createColourLamp, createVacuum } from '#/devices/testing/deviceRecords';
import { buildShortcut, type Presets, type ShortcutDraft } from './buildShortcut';

// A shortcut sends one command to a device. The editor offers more choices than fit into it.

const ORANGE = { id: 1, color: '#FF8000' };
const WARM_WHITE = { id: 2, kelvin: 2700 };

const presets = { colors: [ORANGE], temperatures: [WARM_WHITE] } as unknown as Presets;

const lamp = createColourLamp('lamp');
const vacuum = createVacuum('vacuum');
const purifier = createAirPurifier('purifier');

/** What the editor shows for a lamp before the user changes anything. */
const newLamp = { power: true, brightness: 50, brightnessActive: false };
/** The mode "Smart" and a suction power for a vacuum that neither starts nor goes to its dock. */
const smartVacuum = {
  vacuumCleanerStart: false,
  vacuumCleanerDockStatus: false,
  vacuumCleanerMode: 3,
  vacuumCleanerSuctionPower: 2,
};

/** A purifier that is switched on, without a chosen mode. */
const newPurifier = { power: true, runningModeActive: false, powerOffOption: false };

type Choices = Partial<Omit<ShortcutDraft, 'entities'>>;
it.each<[string, { device: DeviceRecord; choices: Choices; command: object }]>([
  [
    'switches a lamp on if nothing else is chosen',
    { device: lamp, choices: { lamp: newLamp }, command: { msgKey: 'status', value: 'on' } },
  ],
  [
    'only switches a lamp off, even if a brightness is chosen',
    {
      device: lamp,
      choices: { lamp: { ...newLamp, power: false, brightnessActive: true } },
      command: { msgKey: 'status', value: 'off' },
    },
  ],
  [
    'sets a lamp’s colour with its brightness',
    {
      device: lamp,
      choices: { lamp: { ...newLamp, colorId: ORANGE.id, brightnessActive: true } },
      command: { msgKey: 'color', value: { red: 255, green: 128, blue: 0 }, option: 50 },
    },
  ],
  [
    'sets only a lamp’s white if no brightness is chosen',
    {
      device: lamp,
      choices: { lamp: { ...newLamp, temperatureId: WARM_WHITE.id } },
      command: { msgKey: 'temperature', value: 2700 },
    },
  ],
  [
    'stops a vacuum if neither "Start" nor "Dock" is on',
    { device: vacuum, choices: { vacuum: smartVacuum }, command: { msgKey: 'cleaning', value: 'off' } },
  ],
  [
    'starts a vacuum in the chosen mode with the chosen suction power',
    {
      device: vacuum,
      choices: { vacuum: { ...smartVacuum, vacuumCleanerStart: true } },
      command: { msgKey: 'workingmode', value: 3, option: 2 },
    },
  ],
  [
    'sets only a vacuum’s suction power if no mode is chosen',
    {
      device: vacuum,
      choices: { vacuum: { ...smartVacuum, vacuumCleanerStart: true, vacuumCleanerMode: undefined } },
      command: { msgKey: 'suction', value: 2 },
    },
  ],
  [
    'sends a vacuum to its dock, whatever the mode',
    {
      device: vacuum,
      choices: { vacuum: { ...smartVacuum, vacuumCleanerDockStatus: true } },
      command: { msgKey: 'workingmode', value: 9 }, // the mode "Go to dock"
    },
  ],
  // The editor and the purifier use different numbers for the same modes.
  [
    'sets level 2 of a purifier’s fan, which is mode 3 in the editor',
    {
      device: purifier,
      choices: { airPuvra: { ...newPurifier, runningModeActive: true, runningMode: 3 } },
      command: { msgKey: 'run_mode', value: 0, option: 2 },
    },
  ],
  [
    'sets a purifier’s mode for pets, which is mode 7 in the editor',
    {
      device: purifier,
      choices: { airPuvra: { ...newPurifier, runningModeActive: true, runningMode: 7 } },
      command: { msgKey: 'run_mode', value: 3 },
    },
  ],
  [
    'switches a purifier off, even if a scenario is chosen',
    {
      device: purifier,
      choices: { airPuvra: { ...newPurifier, power: false, sceneId: 204 } },
      command: { msgKey: 'status', value: 'off' },
    },
  ],
])('a shortcut %s', (_, { device, choices, command }) => {
  const draft = { entities: { selectedDevices: [device], selectedDeviceGroups: [] }, ...choices };

  const shortcut = buildShortcut(draft as ShortcutDraft, presets, 'Title');

  expect(shortcut?.userInfo).toEqual({ id: device.localDeviceId, entityType: 'device', ...command });
});
