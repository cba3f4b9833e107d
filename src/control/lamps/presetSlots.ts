import { LampColorMode } from '#/devices/lampColorMode';

/** Keys of the app's own values for a lamp: the preset that was chosen last, by its place in the row. */
export const RGB_STATE_KEY = '@core/state/active-slot-rgb';
export const CCT_STATE_KEY = '@core/state/active-slot-cct';

export const getSlotKey = (mode: LampColorMode): string =>
  mode === LampColorMode.RGB ? RGB_STATE_KEY : CCT_STATE_KEY;
