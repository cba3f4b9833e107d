import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '../devicesSlice';
import type { Room } from '../roomsSlice';

/** Creates the record of a device with only the required fields and those that a test needs. */
const createRecord =
  (productId: string) =>
  (localDeviceId: string, fields: Partial<DeviceRecord> = {}) => ({
    localDeviceId,
    productId,
    ...fields,
  });

export const createColourLamp = createRecord(ProductIds.E27_RGB);
export const createWhiteLamp = createRecord(ProductIds.E27);
export const createAirPurifier = createRecord(ProductIds.AIR_PUVRA);
export const createVacuum = createRecord(ProductIds.ZR2);

/** Creates a room that is named after its id. */
export const createRoom = (id: string, devices: Room['devices']): Room => ({
  id,
  name: id,
  icon: 'room_default',
  type: 'room',
  devices,
});
