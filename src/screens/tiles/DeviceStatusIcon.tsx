import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { StatusControl } from '#/control/status/StatusControl';
import type { DeviceTypes } from '#/devices/products/deviceTypes';

interface DeviceStatusIconProps {
  localDeviceId: string;
  productId: string;
  /** The side of the product that the tile shows, where it has two. */
  deviceType?: DeviceTypes;
}

/** The button at the end of a device's tile. */
export const DeviceStatusIcon = (props: DeviceStatusIconProps) => (
  <StatusControl {...props} connectionStatus={useDeviceConnectionStatus(props.localDeviceId)} />
);
