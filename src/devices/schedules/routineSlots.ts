/** Despite its name, the first lamp firmware that counts its free slots. For older firmware, the app counts them. */
export const LAST_LIGHT_FW_VERSION_OF_W600 = 'V1.1.1.103';

/** Returns how many routines and timers fit on a device. Used until the device reports its free slots. */
export const getMaxSlotCount = (hardwareRevision: string | null | undefined): number =>
  Number.parseInt(hardwareRevision ?? '', 10) >= 3 ? 12 : 16;
