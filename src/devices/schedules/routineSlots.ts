/** The first lamp firmware that counts its own free routine slots; for older ones the app does. */
export const LAST_LIGHT_FW_VERSION_OF_W600 = 'V1.1.1.103';

/** How many routines and timers a device can hold. */
export const getMaxSlotCount = (hardwareRevision: string | null | undefined): number =>
  Number.parseInt(hardwareRevision ?? '', 10) >= 3 ? 12 : 16;
