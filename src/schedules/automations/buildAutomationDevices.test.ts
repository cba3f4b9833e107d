import { expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import { createAirPurifier, createColourLamp, createVacuum } from '#/devices/testing/deviceRecords';
import { generateAirPuvraInitialState } from '../taskEditor/airPuvraTaskState';
import { generateLampInitialState } from '../taskEditor/lampTaskState';
import { TaskEditLocation, type TaskEditParams } from '../taskEditor/taskEdit';
import { generateVacuumInitialState } from '../taskEditor/vacuumTaskState';
import { MAX_SUCTION, RETURN_TO_DOCK, SPIRAL_MODE } from '../testing/vacuumProtocol';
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

const RED = { red: 255, green: 0, blue: 0 };

const lamp = createColourLamp('lamp');
const vacuum = createVacuum('vacuum');
const purifier = createAirPurifier('purifier');

type SavedState = [savedIn: string, editor: TaskEditLocation, state: DeviceServiceState];

it.each<SavedState>([
  ['an action that fades to a colour', ACTION, { status: 'on', color: RED, fade: { in: 500 } }],
  ['an action that switches off', ACTION, { status: 'off', fade: { out: 200 } }],
  [
    'an action with an option that only other apps show',
    ACTION,
    { status: 'on', fade: { in: 0 }, option: { offset: '3', status: 'on' } },
  ],
  [
    'a trigger for a dimmed white',
    TRIGGER,
    { status: 'on', brightness: { percentage: 40 }, temperature: 2700 },
  ],
  ['a condition for a scene', CONDITION, { status: 'on', sceneId: 7 }],
])('the state of a lamp stays the same if the user only opens and saves %s', (_, editor, state) => {
  expect(openAndSave(editor, lamp, state)).toEqual([state]);
});

it.each<SavedState>([
  [
    'an action that starts it',
    ACTION,
    { cleaning: 'on', working_mode: SPIRAL_MODE, suction_power: MAX_SUCTION },
  ],
  ['an action that sends it to its dock', ACTION, { working_mode: RETURN_TO_DOCK }],
  // Only triggers also say "cleaning".
  ['a trigger for its return to its dock', TRIGGER, { working_mode: RETURN_TO_DOCK, cleaning: 'on' }],
  ['a condition that it has stopped', CONDITION, { cleaning: 'off' }],
])('the state of a vacuum stays the same if the user only opens and saves %s', (_, editor, state) => {
  expect(openAndSave(editor, vacuum, state)).toEqual([state]);
});

it.each<SavedState>([
  ['an action with a mode', ACTION, { status: 'on', run_mode: 1 }],
  ['a trigger for a fan level', TRIGGER, { status: 'on', run_mode: 0, p_level: 3 }],
])('the state of an air purifier stays the same if the user only opens and saves %s', (_, editor, state) => {
  expect(openAndSave(editor, purifier, state)).toEqual([state]);
});

it('a condition for an air purifier isn’t saved, because conditions don’t support purifiers', () => {
  expect(openAndSave(CONDITION, purifier, { status: 'on' })).toEqual([]);
});

/** Opens an editor for the state of a device, changes nothing, and returns the states that the editor saves. */
function openAndSave(editor: TaskEditLocation, device: DeviceRecord, state: DeviceServiceState) {
  const colors = [{ id: 1, color: '#FF0000', label: { en: 'Red', de: 'Rot' } }];
  const temperatures = [{ id: 2, kelvin: 2700, label: { en: 'Warm', de: 'Warm' } }];
  const saved = { entityInfo: [], service: { deviceType: '', state } };
  const edited: TaskEditParams = { action: saved, trigger: { device: saved }, condition: { device: saved } };
  const fields = {
    lampState: generateLampInitialState(editor, edited, colors, temperatures),
    vacuumCleanerState: generateVacuumInitialState(editor, edited),
    airPuvraState: generateAirPuvraInitialState(editor, edited),
    entityState: { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] },
  };
  const built = buildAutomationDevices(editor, fields, { colors, temperatures });
  return built.map(({ service }) => service?.state);
}
