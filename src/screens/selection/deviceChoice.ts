import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import { type DeviceRef, holdsDevice } from '#/devices/deviceRef';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type { Room } from '#/devices/roomsSlice';

/** What the user has selected: devices, and the rooms and groups whose devices are all selected. */
export interface DeviceChoice {
  devices: readonly DeviceRecord[];
  rooms: readonly Room[];
  groups: readonly DeviceGroup[];
}

/** Everything that the user can select from. */
export type Home = DeviceChoice;

type RoomOrGroup = Room | DeviceGroup;

export interface ChoiceRules {
  /** Ids of the devices that are already used in another task. They can't be selected. */
  alreadyTaskedDevices?: readonly string[];
  /** Whether all selected devices must be of the same kind. */
  multipleTypeOfDeviceSelectionDisabled?: boolean;
  /** Set for routines. Devices without a free slot for another routine then can't be selected. */
  mainRoute?: string;
  /** The devices that were selected at first. In a routine, they already have a slot, and need no free one. */
  selectedDevices?: readonly DeviceRecord[];
}

const includesDevice = (devices: readonly DeviceRef[], { localDeviceId }: Pick<DeviceRef, 'localDeviceId'>) =>
  holdsDevice({ devices }, localDeviceId);

const idsOf = (list: readonly { id: string }[]) => new Set(list.map(({ id }) => id));

export const isChosen = ({ devices }: DeviceChoice, device: DeviceRecord): boolean =>
  includesDevice(devices, device);

export const isRoomOrGroupChosen = ({ rooms, groups }: DeviceChoice, { type, id }: RoomOrGroup): boolean =>
  idsOf(type === 'room' ? rooms : groups).has(id);

/** Returns the devices together with all rooms and groups that have no other members. */
function withCompleteRoomsAndGroups(devices: readonly DeviceRecord[], home: Home): DeviceChoice {
  const ids = new Set(devices.map(({ localDeviceId }) => localDeviceId));
  const isCovered = (entity: RoomOrGroup) =>
    entity.devices.length > 0 && entity.devices.every(({ localDeviceId }) => ids.has(localDeviceId));
  return { devices, rooms: home.rooms.filter(isCovered), groups: home.groups.filter(isCovered) };
}

export function toggleDevice(choice: DeviceChoice, device: DeviceRecord, home: Home): DeviceChoice {
  const others = choice.devices.filter(({ localDeviceId }) => localDeviceId !== device.localDeviceId);
  return withCompleteRoomsAndGroups(isChosen(choice, device) ? others : [...others, device], home);
}

/** Selects a room or group with all its devices, whatever their kind, or deselects them. */
export function toggleRoomOrGroup(choice: DeviceChoice, entity: RoomOrGroup, home: Home): DeviceChoice {
  if (isRoomOrGroupChosen(choice, entity)) {
    const keepsAllDevices = ({ devices }: RoomOrGroup) =>
      !devices.some((device) => includesDevice(entity.devices, device));
    return {
      devices: choice.devices.filter((device) => !includesDevice(entity.devices, device)),
      rooms: choice.rooms.filter(keepsAllDevices),
      groups: choice.groups.filter(keepsAllDevices),
    };
  }
  const added = home.devices.filter(
    (device) => includesDevice(entity.devices, device) && !isChosen(choice, device),
  );
  return {
    devices: [...choice.devices, ...added],
    rooms: entity.type === 'room' ? [...choice.rooms, entity] : choice.rooms,
    groups: entity.type === 'group' ? [...choice.groups, entity] : choice.groups,
  };
}

const hasFreeSlot = ({ openSlotCount }: DeviceRecord, { mainRoute }: ChoiceRules) =>
  !mainRoute || openSlotCount !== 0;

const isTaskedElsewhere = ({ localDeviceId }: DeviceRef, { alreadyTaskedDevices = [] }: ChoiceRules) =>
  alreadyTaskedDevices.includes(localDeviceId);

const getSelectableDevices = (home: Home, rules: ChoiceRules) =>
  home.devices.filter((device) => !isTaskedElsewhere(device, rules) && hasFreeSlot(device, rules));

export const areAllChosen = (choice: DeviceChoice, home: Home, rules: ChoiceRules): boolean =>
  getSelectableDevices(home, rules).every((device) => isChosen(choice, device));

export const toggleAll = (choice: DeviceChoice, home: Home, rules: ChoiceRules): DeviceChoice =>
  withCompleteRoomsAndGroups(
    areAllChosen(choice, home, rules) ? [] : getSelectableDevices(home, rules),
    home,
  );

const isOfOtherKind = (choice: DeviceChoice, { productId }: DeviceRef, rules: ChoiceRules) =>
  Boolean(rules.multipleTypeOfDeviceSelectionDisabled) &&
  choice.devices.some((device) => getDeviceTypeId(device.productId) !== getDeviceTypeId(productId));

/** Returns whether a device's row is disabled. Devices selected with a room can be deselected, whatever their kind. */
export function isDeviceDisabled(choice: DeviceChoice, device: DeviceRecord, rules: ChoiceRules): boolean {
  if (isTaskedElsewhere(device, rules)) return true;
  if (isChosen(choice, device)) return false;
  const isSlotAvailable = hasFreeSlot(device, rules) || includesDevice(rules.selectedDevices ?? [], device);
  return !isSlotAvailable || isOfOtherKind(choice, device, rules);
}

export function isRoomOrGroupDisabled(
  choice: DeviceChoice,
  entity: RoomOrGroup,
  rules: ChoiceRules,
): boolean {
  if (entity.devices.some((device) => isTaskedElsewhere(device, rules))) return true;
  const [first] = entity.devices;
  if (entity.type === 'room' || !first || isRoomOrGroupChosen(choice, entity)) return false;
  return isOfOtherKind(choice, first, rules);
}
