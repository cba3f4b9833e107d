import type { DeviceState } from '../cloud/deviceLinks.ts';
import type { DeviceRecord } from '../householdRecords.ts';
import { findProduct } from './products.ts';
import type { StoredSlot } from './routineSlots.ts';

/** What a device remembers when it is without power. */
export interface DeviceMemory {
  state: DeviceState;
  slots: StoredSlot[];
  firmwareVersion: string;
  /** What was written to the device's own REST paths. */
  records?: Record<string, DeviceState>;
  /** False after a factory reset: it is on no network until somebody sets it up again. */
  isSetUp: boolean;
}

/** As it comes out of its box, and into the home's Wi-Fi. */
export function createMemory({ productId, hardwareRevision, firmwareVersion }: DeviceRecord): DeviceMemory {
  const wifi = { security: 'WPA2', channel: 6, rssi: Number(hardwareRevision) >= 2 ? -48 : 205 };
  return {
    state: { ...findProduct(productId).state, wifi_parameters: wifi },
    slots: [],
    firmwareVersion,
    isSetUp: true,
  };
}
