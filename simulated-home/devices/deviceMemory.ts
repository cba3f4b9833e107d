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
  /** How strongly a phone hears the network that it opens when it is not set up, in dBm. */
  level?: number;
}

/** As it comes out of its box; that of a set-up record is in the home's Wi-Fi already. */
export function createMemory(record: DeviceRecord): DeviceMemory {
  const { productId, hardwareRevision, firmwareVersion } = record;
  const wifi = { security: 'WPA2', channel: 6, rssi: Number(hardwareRevision) >= 2 ? -48 : 205 };
  return {
    state: { ...findProduct(productId).state, wifi_parameters: wifi },
    slots: [],
    firmwareVersion,
    isSetUp: record.onboardingComplete,
  };
}
