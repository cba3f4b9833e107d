/** A device's live state: message keys with the values that the device sends. Nothing here reads them. */
export type DeviceState = Record<string, unknown>;
