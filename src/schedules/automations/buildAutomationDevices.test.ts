import { describe, expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import { createAirPurifier, createColourLamp, createVacuum } from '#/devices/testing/deviceRecords';
import { SuctionPowerLevels, VacuumCleanerWorkingModes } from '#/devices/vacuum';
import { generateAirPuvraInitialState } from '../taskEditor/airPuvraTaskState';
import { generateLampInitialState } from '../taskEditor/lampTaskState';
import { TaskEditLocation } from '../taskEditor/taskEdit';
import { generateVacuumInitialState } from '../taskEditor/vacuumTaskState';
import { automationWith } from '../testing/editedRecords';
import { buildAutomationDevices } from './buildAutomationDevices';

/*
 * An automation has actions (what devices should do), triggers (what starts it) and conditions (when it may run). Each
 * can contain the state of a device. An editor converts this state to form fields, and the fields back to a state.
 */

const {
  AUTOMATION_EDIT_ACTION: ACTION,
  AUTOMATION_EDIT_TRIGGER: TRIGGER,
  AUTOMATION_EDIT_CONDITION: CONDITION,
} = TaskEditLocation;

const red = { id: 1, color: '#FF0000', label: { en: 'Red', de: 'Rot' } };
const warmWhite = { id: 2, kelvin: 2700, label: { en: 'Warm', de: 'Warm' } };

describe('for a lamp,', () => {
  it.each<[string, TaskEditLocation, DeviceServiceState]>([
    [
      'an action that makes the lamp red',
      ACTION,
      { status: 'on', fade: { in: 500 }, color: { red: 255, green: 0, blue: 0 } },
    ],
    [
      'an action with an option from another app, for which this app has no field',
      ACTION,
      { status: 'on', fade: { in: 0 }, option: { offset: '3', status: 'on' } },
    ],
    ['an action that switches the lamp off', ACTION, { status: 'off', fade: { out: 200 } }],
    [
      'a trigger with a brightness and a white',
      TRIGGER,
      { status: 'on', brightness: { percentage: 40 }, temperature: warmWhite.kelvin },
    ],
    ['a condition with a scene', CONDITION, { status: 'on', sceneId: 7 }],
  ])('%s stays the same if the user opens and saves it', (_, editor, state) => {
    expect(openAndSave(editor, createColourLamp('lamp'), state)).toEqual([state]);
  });
});

describe('for a vacuum,', () => {
  const { SPIRAL, CHARGE_GO: RETURN_TO_DOCK } = VacuumCleanerWorkingModes;
  const { MAX } = SuctionPowerLevels;

  it.each<[string, TaskEditLocation, DeviceServiceState]>([
    [
      'an action that starts the vacuum in a mode',
      ACTION,
      { cleaning: 'on', working_mode: SPIRAL, suction_power: MAX },
    ],
    ['an action that sends the vacuum to its dock', ACTION, { working_mode: RETURN_TO_DOCK }],
    // Only triggers say that a vacuum is "cleaning" while it returns to its dock.
    ['a trigger for the return to the dock', TRIGGER, { working_mode: RETURN_TO_DOCK, cleaning: 'on' }],
    ['a condition that the vacuum has stopped', CONDITION, { cleaning: 'off' }],
  ])('%s stays the same if the user opens and saves it', (_, editor, state) => {
    expect(openAndSave(editor, createVacuum('vacuum'), state)).toEqual([state]);
  });
});

describe('for an air purifier,', () => {
  const purifier = createAirPurifier('purifier');

  it.each<[string, TaskEditLocation, DeviceServiceState]>([
    // The fan level (`p_level`) only counts without a mode (`run_mode`).
    ['a trigger with a fan level', TRIGGER, { status: 'on', run_mode: 0, p_level: 3 }],
    ['an action that starts a mode', ACTION, { status: 'on', run_mode: 1 }],
  ])('%s stays the same if the user opens and saves it', (_, editor, state) => {
    expect(openAndSave(editor, purifier, state)).toEqual([state]);
  });

  it('no condition is saved, because conditions don’t support purifiers', () => {
    expect(openAndSave(CONDITION, purifier, { status: 'on' })).toEqual([]);
  });
});

/** Opens an editor for the state of a device, and returns the states that it saves if the user changes nothing. */
function openAndSave(editor: TaskEditLocation, device: DeviceRecord, state: DeviceServiceState) {
  const edited = automationWith(state);
  const fields = {
    lampState: generateLampInitialState(editor, edited, [red], [warmWhite]),
    vacuumCleanerState: generateVacuumInitialState(editor, edited),
    airPuvraState: generateAirPuvraInitialState(editor, edited),
    entityState: { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] },
  };
  const presets = { colors: [red], temperatures: [warmWhite] };
  return buildAutomationDevices(editor, fields, presets).map(({ service }) => service?.state);
}
