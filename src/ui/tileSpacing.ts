/** What a tile of full width leaves of the window's width. */
export const TILE_SPACING = 40;

/** Between two tiles that stand side by side. */
export const TILE_GAP = 18;

/** The edge of a tile of which two stand side by side, in a list or in the narrower screen of a device. */
export const getSquareSide = (windowWidth: number, isDeviceDetails = false): number =>
  (windowWidth - (isDeviceDetails ? 64 : TILE_SPACING) - TILE_GAP) / 2;
