import type { DeviceState } from '../cloud/deviceLinks.ts';
import type { DeviceRecord } from '../householdRecords.ts';
import { findProduct } from './products.ts';
import type { StoredSlot } from './routineSlots.ts';

/** The data that a device keeps without power. */
export interface DeviceMemory {
  state: DeviceState;
  slots: StoredSlot[];
  firmwareVersion: string;
  /** The data written to the device's own REST paths. */
  records?: Record<string, DeviceState>;
  /** Whether a user has set up the device since its last factory reset. Until then, it isn't on any network. */
  isSetUp: boolean;
  /** The signal strength, in dBm, of the Wi-Fi network that the device opens until it is set up. */
  level?: number;
}

/** Returns the memory of a new device. If `onboardingComplete` is set, the device is already on the home's Wi-Fi. */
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
