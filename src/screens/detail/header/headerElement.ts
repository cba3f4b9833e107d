import type { ConnectionStatus } from '#/communication/connections/connection';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { DeviceTypes } from '#/devices/products/deviceTypes';
import type { ProductConfig } from '#/devices/products/productConfig';

/** What both halves of a device's header are given. */
export interface HeaderElementProps {
  device: DeviceRecord;
  deviceConfig: ProductConfig;
  connectionStatus?: ConnectionStatus;
  roomName?: string;
  /** The side of an air purifier that is shown. */
  deviceType?: DeviceTypes;
}
