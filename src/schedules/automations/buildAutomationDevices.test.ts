import { expect, it } from 'vitest';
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

const {
  AUTOMATION_EDIT_ACTION: ACTION,
  AUTOMATION_EDIT_TRIGGER: TRIGGER,
  AUTOMATION_EDIT_CONDITION: CONDITION,
} = TaskEditLocation;

const lamp = createColourLamp('lamp');
const vacuum = createVacuum('vacuum');
const purifier = createAirPurifier('purifier');

const RED = { id: 1, color: '#FF0000', label: { en: 'Red', de: 'Rot' } };
const WARM_WHITE = { id: 2, kelvin: 2700, label: { en: 'Warm', de: 'Warm' } };
const { SPIRAL, CHARGE_GO } = VacuumCleanerWorkingModes;
const { MAX } = SuctionPowerLevels;

interface AutomationPart {
  editor: TaskEditLocation;
  device: DeviceRecord;
  state: DeviceServiceState;
}

it.each<[string, AutomationPart]>([
  [
    'an action that turns a lamp red',
    {
      editor: ACTION,
      device: lamp,
      state: {
        status: 'on',
        fade: { in: 500 },
        color: { red: 255, green: 0, blue: 0 },
        option: { offset: '3', status: 'on' },
      },
    },
  ],
  [
    'an action that switches a lamp off',
    { editor: ACTION, device: lamp, state: { status: 'off', fade: { out: 200 } } },
  ],
  [
    'a trigger for a lamp with a brightness and a white',
    {
      editor: TRIGGER,
      device: lamp,
      state: { status: 'on', brightness: { percentage: 40 }, temperature: WARM_WHITE.kelvin },
    },
  ],
  [
    'a condition for a lamp with a scene',
    { editor: CONDITION, device: lamp, state: { status: 'on', sceneId: 7 } },
  ],
  [
    'an action that starts a vacuum',
    { editor: ACTION, device: vacuum, state: { cleaning: 'on', working_mode: SPIRAL, suction_power: MAX } },
  ],
  [
    'an action that sends a vacuum to its dock',
    { editor: ACTION, device: vacuum, state: { working_mode: CHARGE_GO } },
  ],
  [
    'a trigger for a vacuum that returns to its dock',
    { editor: TRIGGER, device: vacuum, state: { working_mode: CHARGE_GO, cleaning: 'on' } },
  ],
  [
    'a condition for a vacuum that has stopped',
    { editor: CONDITION, device: vacuum, state: { cleaning: 'off' } },
  ],
  [
    'a trigger for a purifier with a fan level',
    { editor: TRIGGER, device: purifier, state: { status: 'on', run_mode: 0, p_level: 3 } },
  ],
  [
    'an action that starts a mode of a purifier',
    { editor: ACTION, device: purifier, state: { status: 'on', run_mode: 1 } },
  ],
])('%s stays the same if it is opened and saved without a change', (_, part) => {
  const [saved] = openAndSave(part);

  expect(saved?.service?.state).toEqual(part.state);
});

it('leaves air purifiers out of conditions', () => {
  expect(openAndSave({ editor: CONDITION, device: purifier, state: { status: 'on' } })).toEqual([]);
});

/** Returns what an editor saves if it is opened for a part of an automation, and the user changes nothing. */
function openAndSave({ editor, device, state }: AutomationPart) {
  const edited = automationWith(state);
  return buildAutomationDevices(
    editor,
    {
      lampState: generateLampInitialState(editor, edited, [RED], [WARM_WHITE]),
      vacuumCleanerState: generateVacuumInitialState(editor, edited),
      airPuvraState: generateAirPuvraInitialState(editor, edited),
      entityState: { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] },
    },
    { colors: [RED], temperatures: [WARM_WHITE] },
  );
}
