import { i18n } from '#/i18n/i18n';
import { type DeviceRef, holdsDevice } from './deviceRef';
import type { DeviceRecord } from './devicesSlice';

interface NamedGroup {
  name: string;
  devices: readonly DeviceRef[];
}

type NamedDevice = Pick<DeviceRecord, 'localDeviceId' | 'name'>;
type Selection = [
  devices: readonly NamedDevice[],
  rooms: readonly NamedGroup[],
  groups: readonly NamedGroup[],
];

/** Returns the names of the selected devices, rooms and groups, or "please select" if no device is selected. */
export const composeSelectionName = (...selection: Selection): string =>
  selection[0].length === 0 ? i18n.t('tasks:device_select_empty') : joinNames(...selection);

/**
 * Joins the names of a selection. The result contains no translated text, because phones in other languages show it
 * too. Devices in a selected room or group aren't named separately.
 */
export function joinNames(...[devices, rooms, groups]: Selection): string {
  const owners = [...rooms, ...groups];
  const separate = devices.filter(
    ({ localDeviceId }) => !owners.some((owner) => holdsDevice(owner, localDeviceId)),
  );
  return [...owners, ...separate].map(({ name }) => name).join(', ');
}
