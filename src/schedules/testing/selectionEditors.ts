import { expect } from 'vitest';
import type { Room } from '#/devices/roomsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import {
  type EntitySelectionState,
  entityActions,
  entityReducer,
  generateEntityInitialState,
} from '../taskEditor/entitySelectionState';
import type { FieldAction } from '../taskEditor/fieldActions';
import { TaskEditLocation, type TaskEditParams } from '../taskEditor/taskEdit';
import { automationWith, taskWith } from './editedRecords';

/** The devices at home, by their ids. */
const devices = {
  'desk lamp': createWhiteLamp('desk lamp'),
  'floor lamp': createWhiteLamp('floor lamp'),
  vacuum: createVacuum('vacuum'),
};
type DeviceId = keyof typeof devices;

/** The devices in each room, by the room's id. */
type Rooms = Record<string, DeviceId[]>;

const createRoom = ([id, members]: [string, DeviceId[]]): Room => ({
  id,
  name: id,
  icon: '',
  type: 'room',
  devices: members.map((member) => devices[member]),
});

const open = (editor: TaskEditLocation, rooms: Rooms, edited: TaskEditParams) =>
  generateEntityInitialState(
    editor,
    { devices, rooms: Object.entries(rooms).map(createRoom), deviceGroups: [] },
    edited,
  );

/** Returns the ids of what is selected. `unknownDevices` is missing if there are none. */
function read({
  selectedDevices,
  selectedRooms,
  selectedDeviceGroups,
  unknownDevices = [],
}: EntitySelectionState) {
  expect(selectedDeviceGroups).toEqual([]);
  const unknownIds = unknownDevices.map(({ localDeviceId }) => localDeviceId);
  return {
    devices: selectedDevices.map(({ localDeviceId }) => localDeviceId),
    rooms: selectedRooms.map(({ id }) => id),
    ...(unknownIds.length > 0 && { unknownDevices: unknownIds }),
  };
}

/** Opens a task in its editor, or a new one if `task` is missing. */
export function openTask({ task, rooms = {} }: { task?: Partial<ScheduleTask>; rooms?: Rooms }) {
  let form = open(TaskEditLocation.EDIT_TASK, rooms, task ? taskWith(task) : {});
  const dispatch = (action: FieldAction) => {
    form = entityReducer(form, action);
  };
  return {
    getSelection: () => read(form),
    selectDevice(id: DeviceId) {
      entityActions.setSelectedDevices(dispatch)([devices[id]]);
      // An empty list would mean that the selection is still the one of the task.
      expect(form.unknownDevices).toBeUndefined();
    },
    dispatch,
  };
}

/** Returns what is selected in the editors of an automation's trigger, condition and action for these devices. */
export function getSelectionInAutomation({ devices: ids, rooms = {} }: { devices: string[]; rooms?: Rooms }) {
  const select = (editor: TaskEditLocation) => read(open(editor, rooms, automationWith({}, ids)));
  const selection = select(TaskEditLocation.AUTOMATION_EDIT_TRIGGER);
  expect(select(TaskEditLocation.AUTOMATION_EDIT_CONDITION)).toEqual(selection);
  expect(select(TaskEditLocation.AUTOMATION_EDIT_ACTION)).toEqual(selection);
  return selection;
}
