import { LampColorMode } from '#/devices/lampColorMode';

/** The keys under which the app stores the index of the preset that was last chosen for a lamp. */
export const RGB_STATE_KEY = '@core/state/active-slot-rgb';
export const CCT_STATE_KEY = '@core/state/active-slot-cct';

export const getSlotKey = (mode: LampColorMode): string =>
  mode === LampColorMode.RGB ? RGB_STATE_KEY : CCT_STATE_KEY;
