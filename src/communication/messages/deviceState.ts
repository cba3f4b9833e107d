/** A device's live state, with the keys and values of the device's messages. */
export type DeviceState = Record<string, unknown>;
