/*
 * Checks how the editor's choices for a lamp, a group of lamps, a vacuum and an air purifier are
 * reduced to one command. The tables pair a title with the user's choices and the expected
 * command. Each runner lays the choices over the defaults for its device type, builds the shortcut
 * and compares the complete `userInfo`. What matters most is precedence: which choice wins when
 * several are set, and which are then dropped.
 */
import { describe, expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createAirPurifier, createColourLamp, createVacuum } from '#/devices/testing/records';
import { buildShortcut, type Presets, type ShortcutDraft } from './buildShortcut';

// A shortcut sends one command to a device. The editor offers more choices than fit into it.

const ORANGE = { id: 1, color: '#FF8000' };
const WARM_WHITE = { id: 2, kelvin: 2700 };
/**
 * The cast is needed because these presets have just the fields that the lookup reads: the id and
 * the colour or the kelvin value.
 */
const presets = { colors: [ORANGE], temperatures: [WARM_WHITE] } as unknown as Presets;

/**
 * Returns the command of the shortcut for a device. The draft contains what the user has chosen for its type. By default,
 * only the device is selected.
 */
function buildCommand(device: DeviceRecord, draft: Partial<ShortcutDraft>) {
  // `draft` is spread after these entities, so a test that passes its own `entities` replaces the
  // selection made here.
  const entities = { selectedDevices: [device], selectedDeviceGroups: [] };
  // The cast lets a draft leave out the other device types. That works because only the part for
  // the selected device's type is read.
  return buildShortcut({ entities, ...draft } as ShortcutDraft, presets, 'Title')?.userInfo;
}

describe('a shortcut for a lamp', () => {
  /** What the editor shows before the user changes anything. */
  const newLamp = { power: true, brightness: 50, brightnessActive: false };

  // The first element of a row becomes the test's title through `%s`, and the second holds its
  // data. `#FF8000` is expected as 255, 128 and 0, since hexadecimal 80 is 128.
  it.each([
    ['switches it on if nothing else is chosen', { choices: {}, command: { msgKey: 'status', value: 'on' } }],
    [
      'only switches it off, even if a brightness is chosen',
      { choices: { power: false, brightnessActive: true }, command: { msgKey: 'status', value: 'off' } },
    ],
    [
      'sets the colour with the brightness',
      {
        choices: { colorId: ORANGE.id, brightness: 40, brightnessActive: true },
        command: { msgKey: 'color', value: { red: 255, green: 128, blue: 0 }, option: 40 },
      },
    ],
    [
      'sets only the white if no brightness is chosen',
      { choices: { temperatureId: WARM_WHITE.id }, command: { msgKey: 'temperature', value: 2700 } },
    ],
  ])('%s', (_, { choices, command }) => {
    // The choices come last, so they override the defaults. `brightness` is 50 by default but
    // stays out of the command until `brightnessActive` is true.
    const built = buildCommand(createColourLamp('lamp'), { lamp: { ...newLamp, ...choices } });
    // `toEqual` compares all defined fields, so the rows without `option` also prove that no
    // second setting is sent.
    expect(built).toEqual({ id: 'lamp', entityType: 'device', ...command });
  });
});

it('a shortcut for a group of lamps sends its command to the group', () => {
  const lamp = createColourLamp('lamp');
  // The group's id differs from the lamp's, so the expectation can tell which of the two was
  // addressed.
  const group = { id: 'ceiling lamps', name: 'Ceiling', type: 'group' as const, devices: [lamp] };
  // The lamp is selected along with its group: the device type is taken from the selected devices,
  // while the group supplies the target.
  const entities = { selectedDevices: [lamp], selectedDeviceGroups: [group] };

  // These `entities` replace the default selection. The lamp passed as the first argument has no
  // effect on the result here.
  const command = buildCommand(lamp, { entities, lamp: { power: false } });

  expect(command).toEqual({ id: 'ceiling lamps', entityType: 'group', msgKey: 'status', value: 'off' });
});

describe('a shortcut for a vacuum', () => {
  const SMART = 3;
  // The dock is expressed as a working mode. It therefore takes the place of a chosen mode, and
  // the suction power is dropped with it.
  const GO_TO_DOCK = 9;
  const WEAK = 2;

  /** Neither "Start" nor "Dock" is on. */
  const stopped = { vacuumCleanerStart: false, vacuumCleanerDockStatus: false };

  // The rows follow the precedence in the code: the dock wins over everything, a missing start
  // means off, and a mode wins over suction alone, which it then takes along as `option`.
  it.each([
    [
      'stops it if neither "Start" nor "Dock" is on, even if a mode is chosen',
      {
        choices: { vacuumCleanerMode: SMART, vacuumCleanerSuctionPower: WEAK },
        command: { msgKey: 'cleaning', value: 'off' },
      },
    ],
    [
      'starts it in the chosen mode with the chosen suction power',
      {
        choices: {
          vacuumCleanerStart: true,
          vacuumCleanerMode: SMART,
          vacuumCleanerSuctionPower: WEAK,
        },
        command: { msgKey: 'workingmode', value: SMART, option: WEAK },
      },
    ],
    [
      'sets only the suction power if no mode is chosen',
      {
        choices: { vacuumCleanerStart: true, vacuumCleanerSuctionPower: WEAK },
        command: { msgKey: 'suction', value: WEAK },
      },
    ],
    [
      'sends it to its dock, even if another mode is chosen',
      {
        choices: { vacuumCleanerDockStatus: true, vacuumCleanerMode: SMART, vacuumCleanerSuctionPower: WEAK },
        command: { msgKey: 'workingmode', value: GO_TO_DOCK },
      },
    ],
  ])('%s', (_, { choices, command }) => {
    // Both switches are off unless a row turns one on, so the first row needs to name only the
    // choices that must be ignored.
    const built = buildCommand(createVacuum('vacuum'), { vacuum: { ...stopped, ...choices } });
    expect(built).toEqual({ id: 'vacuum', entityType: 'device', ...command });
  });
});

describe('a shortcut for an air purifier', () => {
  // The editor and the purifier use different numbers for the same modes.
  const LEVEL_2_IN_EDITOR = 3;
  // Editor modes from 5 are shifted by four, so 7 becomes the purifier's mode 3.
  const PET_MODE_IN_EDITOR = 7;
  const PET_MODE = 3;
  // Fan levels share this one mode and differ in `option`: editor mode 3 gives level 3 - 1 = 2.
  const MANUAL_MODE = 0;
  const SMOKING_SCENARIO = 201;

  /** The purifier is switched on, without a chosen mode. */
  const newPurifier = { power: true, runningModeActive: false, powerOffOption: false };

  // The scenario rows leave `runningModeActive` off. With the power on, the scenario wins; with
  // the power off, it is ignored.
  it.each([
    [
      'sets the level of its fan',
      {
        choices: { runningModeActive: true, runningMode: LEVEL_2_IN_EDITOR },
        command: { msgKey: 'run_mode', value: MANUAL_MODE, option: 2 },
      },
    ],
    [
      'sets its mode for pets',
      {
        choices: { runningModeActive: true, runningMode: PET_MODE_IN_EDITOR },
        command: { msgKey: 'run_mode', value: PET_MODE },
      },
    ],
    [
      'runs the chosen scenario',
      { choices: { sceneId: SMOKING_SCENARIO }, command: { msgKey: 'scene', value: SMOKING_SCENARIO } },
    ],
    [
      'switches it off, even if a scenario is chosen',
      { choices: { power: false, sceneId: SMOKING_SCENARIO }, command: { msgKey: 'status', value: 'off' } },
    ],
  ])('%s', (_, { choices, command }) => {
    // Rows that test a mode have to switch on `runningModeActive` themselves, because without it
    // `runningMode` is not read.
    const built = buildCommand(createAirPurifier('purifier'), { airPuvra: { ...newPurifier, ...choices } });
    expect(built).toEqual({ id: 'purifier', entityType: 'device', ...command });
  });
});
