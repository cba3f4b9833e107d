/*
 * Pairs imported images with a width and a height, so that they can be passed around as
 * `PictureSource` values. The sizes are written here and not read from the images, so replacing an
 * image means checking its numbers too.
 */
import type { PictureSource } from './AnimationSource';
import airPuvraFree from './images/air_puvra_free.png';
import leafSkin from './skin_images/leaf_skin.png';
import petSkin from './skin_images/pet_skin.png';
import waveSkin from './skin_images/wave_skin.png';
import docking from './vacuum_animations/vacuum_docking.gif';
import edgeCorners from './vacuum_animations/vacuum_edge_corners.gif';
import frame from './vacuum_animations/vacuum_frame.png';
import smart from './vacuum_animations/vacuum_smart.gif';
import spot from './vacuum_animations/vacuum_spot.gif';
import standby from './vacuum_animations/vacuum_standby.gif';
import surfaceEco from './vacuum_animations/vacuum_surface_eco.gif';

/** A picture of the room or the vacuum. All have the same size, because the vacuum is shown on top of the room. */
const room = (uri: string): PictureSource => ({ uri, width: 360, height: 356 });

/**
 * Must keep going through `room` like the six GIFs below: with another size it would no longer
 * line up with them.
 */
export const VACUUM_FRAME = room(frame);
export const STANDBY = room(standby);
export const DOCKING = room(docking);
export const EDGE_CORNERS = room(edgeCorners);
export const SPOT = room(spot);
export const SURFACE_ECO = room(surfaceEco);
export const SMART = room(smart);

/**
 * The three skins share one size. A skin with other proportions needs its own object, as
 * `AIR_PUVRA_FREE` has.
 */
const skin = (uri: string): PictureSource => ({ uri, width: 340, height: 200 });

export const WAVE_SKIN = skin(waveSkin);
export const LEAF_SKIN = skin(leafSkin);
export const PET_SKIN = skin(petSkin);

export const AIR_PUVRA_FREE: PictureSource = { uri: airPuvraFree, width: 240, height: 240 };
