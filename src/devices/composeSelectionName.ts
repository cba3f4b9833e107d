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

/** What a choice of devices, rooms and groups is called. */
export const composeSelectionName = (...selection: Selection): string =>
  selection[0].length === 0 ? i18n.t('tasks:device_select_empty') : joinNames(...selection);

/** The same without words of its own, for what everybody sees. A room or group speaks for its devices. */
export function joinNames(...[devices, rooms, groups]: Selection): string {
  const owners = [...rooms, ...groups];
  const loose = devices.filter(
    ({ localDeviceId }) => !owners.some((owner) => holdsDevice(owner, localDeviceId)),
  );
  return [...owners, ...loose].map(({ name }) => name).join(', ');
}
