/** What a tile of full width leaves of the window's width. */
export const TILE_SPACING = 40;
