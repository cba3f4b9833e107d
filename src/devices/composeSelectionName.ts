import { i18n } from '#/i18n/i18n';
import { type DeviceRef, holdsDevice } from './deviceRef';
import type { DeviceRecord } from './devicesSlice';

interface NamedGroup {
  name: string;
  devices: readonly DeviceRef[];
}

/** What a choice of devices, rooms and groups is called; a room or group speaks for its devices. */
export function composeSelectionName(
  devices: readonly Pick<DeviceRecord, 'localDeviceId' | 'name'>[],
  rooms: readonly NamedGroup[],
  groups: readonly NamedGroup[],
): string {
  if (devices.length === 0) return i18n.t('tasks:device_select_empty');
  const owners = [...rooms, ...groups];
  const loose = devices.filter(
    ({ localDeviceId }) => !owners.some((owner) => holdsDevice(owner, localDeviceId)),
  );
  return [...owners, ...loose].map(({ name }) => name).join(', ');
}
