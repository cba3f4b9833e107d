/** Despite its name, the first lamp firmware that counts its own free slots; for older ones the app does. */
export const LAST_LIGHT_FW_VERSION_OF_W600 = 'V1.1.1.103';

/** How many routines and timers a device is taken to hold as long as it doesn't count itself. */
export const getMaxSlotCount = (hardwareRevision: string | null | undefined): number =>
  Number.parseInt(hardwareRevision ?? '', 10) >= 3 ? 12 : 16;
