import { useConnectionStore } from '#/communication/connections/connectionStore';
import { StatusControl } from '#/control/status/StatusControl';
import type { DeviceTypes } from '#/devices/products/deviceTypes';

interface DeviceStatusIconProps {
  localDeviceId: string;
  productId: string;
  /** The side of the product that the tile shows, where it has two. */
  deviceType?: DeviceTypes;
}

/** The button at the end of a device's tile; it waits as long as nobody knows whether the device is there. */
export function DeviceStatusIcon(props: DeviceStatusIconProps) {
  const connection = useConnectionStore(({ getConnection }) => getConnection(props.localDeviceId));
  return <StatusControl {...props} connectionStatus={connection?.status} />;
}
