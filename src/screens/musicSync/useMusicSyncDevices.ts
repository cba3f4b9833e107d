import { useSelector } from 'react-redux';
import { useGroupConnection } from '#/communication/connections/connectionReaders';
import { getDeviceList } from '#/devices/devicesSlice';
import { features } from '#/devices/products/features';
import { useDevicesFeatureFilter } from '#/devices/products/useDeviceFeatures';

/** Returns the devices that can follow the music. */
export function useMusicSyncDeviceFilter() {
  const devices = useDevicesFeatureFilter(useSelector(getDeviceList), features.MUSIC_SYNC);
  return { devices, isFeatureAvailable: devices.length > 0 };
}

/** Returns the combined connection status of all devices that can follow the music, and whether any is local. */
export function useMusicSyncLocalConnectionStatus() {
  const { devices, isFeatureAvailable } = useMusicSyncDeviceFilter();
  const connection = useGroupConnection(devices.map(({ localDeviceId }) => localDeviceId));
  return { ...connection, isFeatureAvailable };
}
