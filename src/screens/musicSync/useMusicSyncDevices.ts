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

/** Returns whether any device that can follow the music has a local connection, and their combined status. */
export function useMusicSyncLocalConnectionStatus() {
  const { devices, isFeatureAvailable } = useMusicSyncDeviceFilter();
  const connection = useGroupConnection(devices.map(({ localDeviceId }) => localDeviceId));
  return { ...connection, isFeatureAvailable };
}
