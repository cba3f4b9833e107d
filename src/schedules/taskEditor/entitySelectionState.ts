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

export interface EntitySelectionState {
  selectedDevices: readonly DeviceRecord[];
  selectedRooms: readonly Room[];
  selectedDeviceGroups: readonly DeviceGroup[];
  /**
   * Devices in the edited record that this phone doesn't know. They stay in the record unless the user changes the
   * selection, which sets this field to undefined.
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

/** A new selection replaces the whole old one, including devices that this phone doesn't know. */
export function entityReducer(state: EntitySelectionState, action: FieldAction): EntitySelectionState {
  const chosen = reducer(state, action);
  return chosen === state ? state : { ...chosen, unknownDevices: undefined };
}

const createCallback =
  <Payload>(create: (payload: Payload) => ReturnType<ReturnType<typeof actionOf>>) =>
  (dispatch: FieldDispatch) =>
  (payload: Payload): void =>
    dispatch(create(payload));

/** Functions that return callbacks for the device list. The callbacks store the user's selection. */
export const entityActions = {
  setSelectedDevices: createCallback(actionOf(EntityActionVariants.SET_SELECTED_DEVICES)),
  setSelectedRooms: createCallback(actionOf(EntityActionVariants.SET_SELECTED_ROOMS)),
  setSelectedDeviceGroups: createCallback(actionOf(EntityActionVariants.SET_SELECTED_DEVICE_GROUPS)),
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

/**
 * Returns the selection with which an editor opens. Removed rooms and groups are left out. Devices that this phone
 * doesn't know are only in `unknownDevices`.
 */
export function generateEntityInitialState(
  location: TaskEditLocation,
  { devices, deviceGroups, rooms }: Home,
  params: TaskEditParams,
): EntitySelectionState {
  const task = location === TaskEditLocation.EDIT_TASK ? params.task : undefined;
  const recordOf = (id: string) => ownEntry(devices, id);
  // Tasks contain no product ids. All devices get the product id of the first known device, since they are usually of
  // the same type.
  const productId = task?.devices.map(recordOf).find(nonNullable)?.productId ?? '';
  const refs: readonly DeviceRef[] =
    task?.devices.map((localDeviceId) => ({ localDeviceId, productId })) ??
    getEditedDevices(location, params)?.entityInfo ??
    [];
  const isIn = ({ localDeviceId }: DeviceRef) => holdsDevice({ devices: refs }, localDeviceId);
  // A task may omit devices of other types in a selected room, so these don't count as missing.
  const isMissing = (device: DeviceRef) =>
    !isIn(device) && (!task || getDeviceTypeId(device.productId) === getDeviceTypeId(productId));
  // A room or group is no longer selected if another device has been added to it. Automations don't store rooms and
  // groups, so these are found by their devices.
  const isChosen = ({ id, devices }: Room | DeviceGroup) =>
    (!task || [...task.rooms, ...task.groups].includes(id)) && devices.some(isIn) && !devices.some(isMissing);
  return {
    selectedDevices: refs.map(({ localDeviceId }) => recordOf(localDeviceId)).filter(nonNullable),
    unknownDevices: refs.filter(({ localDeviceId }) => !recordOf(localDeviceId)),
    selectedRooms: rooms.filter(isChosen),
    selectedDeviceGroups: deviceGroups.filter(isChosen),
  };
}
