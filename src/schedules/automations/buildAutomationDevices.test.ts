import { describe, expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import { createAirPurifier, createColourLamp, createVacuum } from '#/devices/testing/deviceRecords';
import { generateAirPuvraInitialState } from '../taskEditor/airPuvraTaskState';
import { generateLampInitialState } from '../taskEditor/lampTaskState';
import { TaskEditLocation } from '../taskEditor/taskEdit';
import { generateVacuumInitialState } from '../taskEditor/vacuumTaskState';
import { automationWith } from '../testing/editedRecords';
import { buildAutomationDevices } from './buildAutomationDevices';

/*
 * The actions, triggers and conditions of an automation contain states of devices. An editor converts a state to form
 * fields, and the fields back to a state. If the user changes nothing, the state must stay the same.
 */

const {
  AUTOMATION_EDIT_ACTION: ACTION,
  AUTOMATION_EDIT_TRIGGER: TRIGGER,
  AUTOMATION_EDIT_CONDITION: CONDITION,
} = TaskEditLocation;

describe('for a lamp, the user can open and save', () => {
  const lamp = createColourLamp('lamp');

  it('an action with a colour', () => {
    const red = { red: 255, green: 0, blue: 0 };
    expectUnchanged(ACTION, lamp, { status: 'on', color: red, fade: { in: 500 } });
  });

  it('an action that switches the lamp off', () => {
    expectUnchanged(ACTION, lamp, { status: 'off', fade: { out: 200 } });
  });

  it('an action with an option that only other apps show', () => {
    const option = { offset: '3', status: 'on' };
    expectUnchanged(ACTION, lamp, { status: 'on', fade: { in: 0 }, option });
  });

  it('a trigger with a brightness and a white', () => {
    expectUnchanged(TRIGGER, lamp, { status: 'on', brightness: { percentage: 40 }, temperature: 2700 });
  });

  it('a condition with a scene', () => {
    expectUnchanged(CONDITION, lamp, { status: 'on', sceneId: 7 });
  });
});

describe('for a vacuum, the user can open and save', () => {
  const vacuum = createVacuum('vacuum');
  const SPIRAL = 6;
  const RETURN_TO_DOCK = 9;
  const MAX = 4;

  it('an action with a mode and a suction power', () => {
    expectUnchanged(ACTION, vacuum, { cleaning: 'on', working_mode: SPIRAL, suction_power: MAX });
  });

  it('an action that sends the vacuum to its dock', () => {
    expectUnchanged(ACTION, vacuum, { working_mode: RETURN_TO_DOCK });
  });

  it('a trigger for the return to the dock, which also says "cleaning"', () => {
    expectUnchanged(TRIGGER, vacuum, { working_mode: RETURN_TO_DOCK, cleaning: 'on' });
  });

  it('a condition that the vacuum has stopped', () => {
    expectUnchanged(CONDITION, vacuum, { cleaning: 'off' });
  });
});

describe('for an air purifier, the user can open and save', () => {
  const purifier = createAirPurifier('purifier');

  it('an action with a mode', () => {
    expectUnchanged(ACTION, purifier, { status: 'on', run_mode: 1 });
  });

  it('a trigger with a fan level instead of a mode', () => {
    expectUnchanged(TRIGGER, purifier, { status: 'on', run_mode: 0, p_level: 3 });
  });

  it('no condition, because conditions don’t support purifiers', () => {
    expect(openAndSave(CONDITION, purifier, { status: 'on' })).toEqual([]);
  });
});

function expectUnchanged(editor: TaskEditLocation, device: DeviceRecord, state: DeviceServiceState) {
  expect(openAndSave(editor, device, state)).toEqual([state]);
}

/** Opens an editor for the state of a device, changes nothing, and returns the states that the editor saves. */
function openAndSave(editor: TaskEditLocation, device: DeviceRecord, state: DeviceServiceState) {
  const colors = [{ id: 1, color: '#FF0000', label: { en: 'Red', de: 'Rot' } }];
  const temperatures = [{ id: 2, kelvin: 2700, label: { en: 'Warm', de: 'Warm' } }];
  const edited = automationWith(state);
  const fields = {
    lampState: generateLampInitialState(editor, edited, colors, temperatures),
    vacuumCleanerState: generateVacuumInitialState(editor, edited),
    airPuvraState: generateAirPuvraInitialState(editor, edited),
    entityState: { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] },
  };
  return buildAutomationDevices(editor, fields, { colors, temperatures }).map(
    ({ service }) => service?.state,
  );
}
