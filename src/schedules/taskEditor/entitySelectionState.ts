import { nonNullable } from '#/core/lists';
import { ownEntry } from '#/core/ownEntry';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRef } from '#/devices/deviceRef';
import type { DeviceRecord, DevicesState } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { type FieldAction, type FieldDispatch, fieldsOf } from './fieldActions';
import { getEditedDevices, TaskEditLocation, type TaskEditParams } from './taskEdit';

/** Who is to do it, while that is being edited. */
export interface EntitySelectionState {
  selectedDevices: readonly DeviceRecord[];
  selectedRooms: readonly Room[];
  selectedDeviceGroups: readonly DeviceGroup[];
  /** Of the edited record, those that this phone doesn't know. They keep their part while the choice is left alone. */
  unknownDevices?: readonly DeviceRef[];
}

export const EntityActionVariants = {
  SET_SELECTED_DEVICES: 'setSelectedDevices',
  SET_SELECTED_ROOMS: 'setSelectedRooms',
  SET_SELECTED_DEVICE_GROUPS: 'setSelectedDeviceGroups',
} as const;

const { reducer, actionOf } = fieldsOf<EntitySelectionState>()({
  setSelectedDevices: 'selectedDevices',
  setSelectedRooms: 'selectedRooms',
  setSelectedDeviceGroups: 'selectedDeviceGroups',
});

/** Who chooses anew has chosen all: nothing stays that this phone doesn't show. */
export function entityReducer(state: EntitySelectionState, action: FieldAction): EntitySelectionState {
  const chosen = reducer(state, action);
  return chosen === state ? state : { ...chosen, unknownDevices: undefined };
}

const sends =
  <Payload>(create: (payload: Payload) => ReturnType<ReturnType<typeof actionOf>>) =>
  (dispatch: FieldDispatch) =>
  (payload: Payload): void =>
    dispatch(create(payload));

/** What the screen that lets devices be chosen hands its results to. */
export const entityActions = {
  setSelectedDevices: sends(actionOf(EntityActionVariants.SET_SELECTED_DEVICES)),
  setSelectedRooms: sends(actionOf(EntityActionVariants.SET_SELECTED_ROOMS)),
  setSelectedDeviceGroups: sends(actionOf(EntityActionVariants.SET_SELECTED_DEVICE_GROUPS)),
};

interface Home {
  devices: DevicesState;
  deviceGroups: readonly DeviceGroup[];
  rooms: readonly Room[];
}

/** What has been removed from the home since is left out. */
export function generateEntityInitialState(
  location: TaskEditLocation,
  { devices, deviceGroups, rooms }: Home,
  params: TaskEditParams,
): EntitySelectionState {
  const recordsOf = (ids: readonly string[]) => ids.map((id) => ownEntry(devices, id)).filter(nonNullable);
  const isUnknown = (id: string) => !ownEntry(devices, id);
  if (location === TaskEditLocation.EDIT_TASK) {
    const { task } = params;
    const selectedDevices = recordsOf(task?.devices ?? []);
    // All devices of a task are of one kind.
    const productId = selectedDevices[0]?.productId ?? '';
    return {
      selectedDevices,
      unknownDevices: task?.devices.filter(isUnknown).map((localDeviceId) => ({ localDeviceId, productId })),
      selectedRooms: rooms.filter(({ id }) => task?.rooms.includes(id)),
      selectedDeviceGroups: deviceGroups.filter(({ id }) => task?.groups.includes(id)),
    };
  }
  // An automation keeps devices alone: a room or group is chosen when all its members are.
  const { entityInfo = [] } = getEditedDevices(location, params) ?? {};
  const ids = entityInfo.map(({ localDeviceId }) => localDeviceId);
  const isCovered = (owner: { devices: readonly DeviceRef[] }) =>
    owner.devices.length > 0 && owner.devices.every(({ localDeviceId }) => ids.includes(localDeviceId));
  return {
    selectedDevices: recordsOf(ids),
    unknownDevices: entityInfo.filter(({ localDeviceId }) => isUnknown(localDeviceId)),
    selectedRooms: rooms.filter(isCovered),
    selectedDeviceGroups: deviceGroups.filter(isCovered),
  };
}
