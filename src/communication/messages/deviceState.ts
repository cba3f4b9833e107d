/** A device's live state: message keys with the values that the device sends. */
export type DeviceState = Record<string, unknown>;
