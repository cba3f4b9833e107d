import type { ConnectionStatus } from '#/communication/connections/connection';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceTypes } from '#/devices/products/deviceTypes';
import type { ProductConfig } from '#/devices/products/productConfig';

/** The props of both halves of a device's header. */
export interface HeaderElementProps {
  device: DeviceRecord;
  deviceConfig: ProductConfig;
  connectionStatus?: ConnectionStatus;
  roomName?: string;
  /** For an air purifier: whether the purifier or its light is shown. */
  deviceType?: DeviceTypes;
}
