/*
 * Checks which command a finished shortcut carries when the editor's choices describe a vacuum or
 * an air purifier. Each case passes partial choices through a small helper that adds switched-off
 * or switched-on defaults, builds the shortcut and keeps its `userInfo`. The expectations compare
 * that whole object, so an extra `option` would fail a case just as a wrong value would.
 */
import { describe, expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createAirPurifier, createVacuum } from '#/devices/testing/deviceRecords';
import { buildShortcut, type ShortcutDraft } from './buildShortcut';

/** Returns the command that a shortcut with these choices sends to the device. */
function getCommand(device: DeviceRecord, choices: Partial<ShortcutDraft>) {
  // With no group selected, the device itself becomes the target, so the command carries its id
  // and `entityType: 'device'`.
  const entities = { selectedDevices: [device], selectedDeviceGroups: [] };
  // The presets can stay empty because only a lamp's colours and whites are looked up in them.
  const noPresets = { colors: [], temperatures: [] };
  return buildShortcut({ entities, ...choices } as ShortcutDraft, noPresets, 'Title')?.userInfo;
}

describe('a shortcut for a vacuum', () => {
  const toVacuum = { id: 'vacuum', entityType: 'device' };
  const SMART = 3;
  const GO_TO_DOCK = 9;

  const getVacuumCommand = (vacuum: Partial<ShortcutDraft['vacuum']>) => {
    // Both switches are spread first, so a case turns on just the one it names.
    const allOff = { vacuumCleanerStart: false, vacuumCleanerDockStatus: false };
    return getCommand(createVacuum('vacuum'), { vacuum: { ...allOff, ...vacuum } });
  };

  it('stops the vacuum if neither "Start" nor "Dock" is on', () => {
    const command = getVacuumCommand({ vacuumCleanerMode: SMART, vacuumCleanerSuctionPower: 2 });
    expect(command).toEqual({ ...toVacuum, msgKey: 'cleaning', value: 'off' });
  });

  it('starts the chosen mode with the chosen suction power', () => {
    const command = getVacuumCommand({
      vacuumCleanerStart: true,
      vacuumCleanerMode: SMART,
      vacuumCleanerSuctionPower: 2,
    });
    expect(command).toEqual({ ...toVacuum, msgKey: 'workingmode', value: SMART, option: 2 });
  });

  it('sets only the suction power if no mode is chosen', () => {
    const command = getVacuumCommand({ vacuumCleanerStart: true, vacuumCleanerSuctionPower: 2 });
    expect(command).toEqual({ ...toVacuum, msgKey: 'suction', value: 2 });
  });

  it('sends the vacuum to its dock, whatever the mode', () => {
    const command = getVacuumCommand({
      vacuumCleanerDockStatus: true,
      vacuumCleanerMode: SMART,
      vacuumCleanerSuctionPower: 2,
    });
    expect(command).toEqual({ ...toVacuum, msgKey: 'workingmode', value: GO_TO_DOCK });
  });
});

describe('a shortcut for an air purifier', () => {
  const toPurifier = { id: 'purifier', entityType: 'device' };

  const getPurifierCommand = (choices: Partial<ShortcutDraft['airPuvra']>) => {
    // `runningModeActive` is on by default here, because `runningMode` is ignored without it.
    const airPuvra = { power: true, runningModeActive: true, powerOffOption: false, ...choices };
    return getCommand(createAirPurifier('purifier'), { airPuvra });
  };

  // The editor and the purifier use different numbers for the same modes.
  const inEditor = { FAN_LEVEL_2: 3, PET_MODE: 7 };
  // A fan level becomes mode 0 plus a level: 3 - 1 = 2. The purifier's own modes are shifted by
  // four: 7 - 4 = 3.
  const inPurifier = { FAN_MODE: 0, PET_MODE: 3 };

  it('sets level 2 of the fan', () => {
    const command = getPurifierCommand({ runningMode: inEditor.FAN_LEVEL_2 });
    expect(command).toEqual({ ...toPurifier, msgKey: 'run_mode', value: inPurifier.FAN_MODE, option: 2 });
  });

  it('sets the mode for pets', () => {
    const command = getPurifierCommand({ runningMode: inEditor.PET_MODE });
    expect(command).toEqual({ ...toPurifier, msgKey: 'run_mode', value: inPurifier.PET_MODE });
  });

  it('switches the purifier off, even if a scenario is chosen', () => {
    // The power switch is read before the scenario, so 204 must not appear in the command.
    const command = getPurifierCommand({ power: false, sceneId: 204 });
    expect(command).toEqual({ ...toPurifier, msgKey: 'status', value: 'off' });
  });
});
