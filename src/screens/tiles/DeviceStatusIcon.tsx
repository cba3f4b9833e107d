import { useConnectionStore } from '#/communication/connections/connectionStore';
import { StatusControl } from '#/control/status/StatusControl';
import type { DeviceTypes } from '#/devices/products/deviceTypes';

interface DeviceStatusIconProps {
  localDeviceId: string;
  productId: string;
  /** For an air purifier: whether the tile is for the purifier or its light. */
  deviceType?: DeviceTypes;
}

/** The button at the end of a device's tile. It shows "connecting" until the connection status is known. */
export function DeviceStatusIcon(props: DeviceStatusIconProps) {
  const connection = useConnectionStore(({ getConnection }) => getConnection(props.localDeviceId));
  return <StatusControl {...props} connectionStatus={connection?.status} />;
}
