import { nonNullable } from '#/core/lists';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { type DeviceGroup, getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { type DeviceRef, holdsDevice } from '#/devices/deviceRef';
import { type DeviceRecord, type DevicesState, getDevices } from '#/devices/devicesSlice';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { getRooms, type Room } from '#/devices/roomsSlice';
import { type FieldAction, type FieldDispatch, fieldsOf } from './fieldActions';
import { getEditedDevices, TaskEditLocation, type TaskEditParams } from './taskEdit';

/** Who is to do it, while that is being edited. */
export interface EntitySelectionState {
  selectedDevices: readonly DeviceRecord[];
  selectedRooms: readonly Room[];
  selectedDeviceGroups: readonly DeviceGroup[];
  /**
   * Of the edited record, those that this phone doesn't know. They keep their part while the choice is left alone;
   * afterwards the list is absent.
   */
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

export const readHome = (state: StoreState): Home => ({
  devices: getDevices(state),
  deviceGroups: getDeviceGroups(state),
  rooms: getRooms(state),
});

/** What has been removed from the home since is left out. */
export function generateEntityInitialState(
  location: TaskEditLocation,
  { devices, deviceGroups, rooms }: Home,
  params: TaskEditParams,
): EntitySelectionState {
  const task = location === TaskEditLocation.EDIT_TASK ? params.task : undefined;
  const recordOf = (id: string) => ownEntry(devices, id);
  // All devices of a task are of one kind.
  const productId = task?.devices.map(recordOf).find(nonNullable)?.productId ?? '';
  const refs: readonly DeviceRef[] =
    task?.devices.map((localDeviceId) => ({ localDeviceId, productId })) ??
    getEditedDevices(location, params)?.entityInfo ??
    [];
  const isIn = ({ localDeviceId }: DeviceRef) => holdsDevice({ devices: refs }, localDeviceId);
  // Of a room's devices, a task needs only those of its own kind.
  const isMissing = (device: DeviceRef) =>
    !isIn(device) && (!task || getDeviceTypeId(device.productId) === getDeviceTypeId(productId));
  // A room or group that another device has joined speaks for them no more. An automation names neither.
  const isChosen = ({ id, devices }: Room | DeviceGroup) =>
    (!task || [...task.rooms, ...task.groups].includes(id)) && devices.some(isIn) && !devices.some(isMissing);
  return {
    selectedDevices: refs.map(({ localDeviceId }) => recordOf(localDeviceId)).filter(nonNullable),
    unknownDevices: refs.filter(({ localDeviceId }) => !recordOf(localDeviceId)),
    selectedRooms: rooms.filter(isChosen),
    selectedDeviceGroups: deviceGroups.filter(isChosen),
  };
}
