import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import { type DeviceRef, holdsDevice } from '#/devices/deviceRef';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type { Room } from '#/devices/roomsSlice';

/** What the user has ticked: devices, and the rooms and groups that speak for some of them. */
export interface DeviceChoice {
  devices: readonly DeviceRecord[];
  rooms: readonly Room[];
  groups: readonly DeviceGroup[];
}

/** All that there is to choose from. */
export type Home = DeviceChoice;

type Owner = Room | DeviceGroup;

/** What may be ticked. */
export interface ChoiceRules {
  /** Devices that have their part elsewhere. */
  alreadyTaskedDevices?: readonly string[];
  /** All chosen devices are of one kind. */
  multipleTypeOfDeviceSelectionDisabled?: boolean;
  /** Set where every device needs a free slot. */
  mainRoute?: string;
  /** The choice at the beginning: these devices have their slot. */
  selectedDevices?: readonly DeviceRecord[];
}

const isIn = (devices: readonly DeviceRef[], { localDeviceId }: Pick<DeviceRef, 'localDeviceId'>) =>
  holdsDevice({ devices }, localDeviceId);

const idsOf = (list: readonly { id: string }[]) => new Set(list.map(({ id }) => id));

export const isChosen = ({ devices }: DeviceChoice, device: DeviceRecord): boolean => isIn(devices, device);

export const isOwnerChosen = ({ rooms, groups }: DeviceChoice, { type, id }: Owner): boolean =>
  idsOf(type === 'room' ? rooms : groups).has(id);

/** The devices, with every room and group of which no member is missing. */
function withOwners(devices: readonly DeviceRecord[], home: Home): DeviceChoice {
  const ids = new Set(devices.map(({ localDeviceId }) => localDeviceId));
  const isCovered = (owner: Owner) =>
    owner.devices.length > 0 && owner.devices.every(({ localDeviceId }) => ids.has(localDeviceId));
  return { devices, rooms: home.rooms.filter(isCovered), groups: home.groups.filter(isCovered) };
}

export function toggleDevice(choice: DeviceChoice, device: DeviceRecord, home: Home): DeviceChoice {
  const others = choice.devices.filter(({ localDeviceId }) => localDeviceId !== device.localDeviceId);
  return withOwners(isChosen(choice, device) ? others : [...others, device], home);
}

/** A room or group brings all its members along, of every kind, and takes them away again. */
export function toggleOwner(choice: DeviceChoice, owner: Owner, home: Home): DeviceChoice {
  if (isOwnerChosen(choice, owner)) {
    const losesNone = ({ devices }: Owner) => !devices.some((device) => isIn(owner.devices, device));
    return {
      devices: choice.devices.filter((device) => !isIn(owner.devices, device)),
      rooms: choice.rooms.filter(losesNone),
      groups: choice.groups.filter(losesNone),
    };
  }
  const added = home.devices.filter((device) => isIn(owner.devices, device) && !isChosen(choice, device));
  return {
    devices: [...choice.devices, ...added],
    rooms: owner.type === 'room' ? [...choice.rooms, owner] : choice.rooms,
    groups: owner.type === 'group' ? [...choice.groups, owner] : choice.groups,
  };
}

const hasSlot = ({ openSlotCount }: DeviceRecord, { mainRoute }: ChoiceRules) =>
  !mainRoute || openSlotCount !== 0;

const isTaskedElsewhere = ({ localDeviceId }: DeviceRef, { alreadyTaskedDevices = [] }: ChoiceRules) =>
  alreadyTaskedDevices.includes(localDeviceId);

const chosenByAll = (home: Home, rules: ChoiceRules) =>
  home.devices.filter((device) => !isTaskedElsewhere(device, rules) && hasSlot(device, rules));

export const areAllChosen = (choice: DeviceChoice, home: Home, rules: ChoiceRules): boolean =>
  chosenByAll(home, rules).every((device) => isChosen(choice, device));

export const toggleAll = (choice: DeviceChoice, home: Home, rules: ChoiceRules): DeviceChoice =>
  withOwners(areAllChosen(choice, home, rules) ? [] : chosenByAll(home, rules), home);

const isOfOtherKind = (choice: DeviceChoice, { productId }: DeviceRef, rules: ChoiceRules) =>
  Boolean(rules.multipleTypeOfDeviceSelectionDisabled) &&
  choice.devices.some((device) => getDeviceTypeId(device.productId) !== getDeviceTypeId(productId));

/** What is ticked can always be taken back, also where a room has brought several kinds together. */
export function isDeviceDisabled(choice: DeviceChoice, device: DeviceRecord, rules: ChoiceRules): boolean {
  if (isTaskedElsewhere(device, rules)) return true;
  if (isChosen(choice, device)) return false;
  const hadSlot = hasSlot(device, rules) || isIn(rules.selectedDevices ?? [], device);
  return !hadSlot || isOfOtherKind(choice, device, rules);
}

export function isOwnerDisabled(choice: DeviceChoice, owner: Owner, rules: ChoiceRules): boolean {
  if (owner.devices.some((device) => isTaskedElsewhere(device, rules))) return true;
  const [first] = owner.devices;
  if (owner.type === 'room' || !first || isOwnerChosen(choice, owner)) return false;
  return isOfOtherKind(choice, first, rules);
}
