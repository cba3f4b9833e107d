import { expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import { createAirPurifier, createColourLamp, createVacuum } from '#/devices/testing/records';
import { generateAirPuvraInitialState } from '../taskEditor/airPuvraTaskState';
import { generateLampInitialState } from '../taskEditor/lampTaskState';
import { generateVacuumInitialState } from '../taskEditor/vacuumTaskState';
import { actionWith, conditionWith, type EditedRecord, triggerWith } from '../testing/editedRecords';
import { MAX_SUCTION, RETURN_TO_DOCK, SPIRAL_MODE } from '../testing/vacuumModes';
import { buildAutomationDevices } from './buildAutomationDevices';

/*
 * The actions, triggers and conditions of an automation contain states of devices. An editor converts a state to form
 * fields, and the fields back to a state. If the user changes nothing, the state must stay the same.
 */

const RED = { red: 255, green: 0, blue: 0 };

const lamp = createColourLamp('lamp');
const vacuum = createVacuum('vacuum');
const purifier = createAirPurifier('purifier');

it.each<[string, { device: DeviceRecord; recordWith: typeof actionWith; state: DeviceServiceState }]>([
  [
    'an action that fades a lamp to a colour',
    { device: lamp, recordWith: actionWith, state: { status: 'on', color: RED, fade: { in: 500 } } },
  ],
  [
    'an action that switches a lamp off',
    { device: lamp, recordWith: actionWith, state: { status: 'off', fade: { out: 200 } } },
  ],
  [
    'an action for a lamp with an option that only other apps show',
    {
      device: lamp,
      recordWith: actionWith,
      state: { status: 'on', fade: { in: 0 }, option: { offset: '3', status: 'on' } },
    },
  ],
  [
    'a trigger for a lamp with a dimmed white',
    {
      device: lamp,
      recordWith: triggerWith,
      state: { status: 'on', brightness: { percentage: 40 }, temperature: 2700 },
    },
  ],
  [
    'a condition for a lamp with a scene',
    { device: lamp, recordWith: conditionWith, state: { status: 'on', sceneId: 7 } },
  ],
  [
    'an action that starts a vacuum',
    {
      device: vacuum,
      recordWith: actionWith,
      state: { cleaning: 'on', working_mode: SPIRAL_MODE, suction_power: MAX_SUCTION },
    },
  ],
  [
    'an action that sends a vacuum to its dock',
    { device: vacuum, recordWith: actionWith, state: { working_mode: RETURN_TO_DOCK } },
  ],
  [
    'a trigger for a vacuum that returns to its dock', // unlike the action, it contains `cleaning`
    { device: vacuum, recordWith: triggerWith, state: { working_mode: RETURN_TO_DOCK, cleaning: 'on' } },
  ],
  [
    'a condition for a vacuum that has stopped',
    { device: vacuum, recordWith: conditionWith, state: { cleaning: 'off' } },
  ],
  [
    'an action that sets the mode of a purifier',
    { device: purifier, recordWith: actionWith, state: { status: 'on', run_mode: 1 } },
  ],
  [
    'a trigger for the fan level of a purifier',
    { device: purifier, recordWith: triggerWith, state: { status: 'on', run_mode: 0, p_level: 3 } },
  ],
])('%s stays the same if the user only opens and saves it', (_, { device, recordWith, state }) => {
  expect(openAndSave(device, recordWith(state))).toEqual([state]);
});

it('a condition for an air purifier isn’t saved, because conditions don’t support purifiers', () => {
  expect(openAndSave(purifier, conditionWith({ status: 'on' }))).toEqual([]);
});

/** Opens the editor of a record for one device, changes nothing, and returns the states that the editor saves. */
function openAndSave(device: DeviceRecord, { editor, saved }: EditedRecord) {
  const colors = [{ id: 1, color: '#FF0000', label: { en: 'Red', de: 'Rot' } }];
  const temperatures = [{ id: 2, kelvin: 2700, label: { en: 'Warm', de: 'Warm' } }];
  const fields = {
    lampState: generateLampInitialState(editor, saved, colors, temperatures),
    vacuumCleanerState: generateVacuumInitialState(editor, saved),
    airPuvraState: generateAirPuvraInitialState(editor, saved),
    entityState: { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] },
  };
  const built = buildAutomationDevices(editor, fields, { colors, temperatures });
  return built.map(({ service }) => service?.state);
}
