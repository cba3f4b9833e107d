/** The total space to the left and right of a full-width tile, in points. */
export const TILE_SPACING = 40;

/** The gap between two tiles next to each other, in points. */
export const TILE_GAP = 18;

/** Returns the side length of a square tile in a row of two. A device's screen has wider margins than a list. */
export const getSquareSide = (windowWidth: number, isDeviceDetails = false): number =>
  (windowWidth - (isDeviceDetails ? 64 : TILE_SPACING) - TILE_GAP) / 2;
