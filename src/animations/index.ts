import type { PictureSource } from './AnimationSource';
import { type FilterColors, type FilteredAnimation, getColorFilters } from './colorFilters';
import { plainDocument } from './plainDocument';

export type {
  AnimationSource,
  ColorFilter,
  LottieDocument,
  LottieLayer,
  PictureSource,
} from './AnimationSource';
export {
  type FilterColors,
  type FilteredAnimation,
  getColorFilters,
  getSingleColorFilters,
} from './colorFilters';

const NO_COLORS: FilterColors = {
  primary: '',
  text: '',
  backgroundSecondary: '',
  cardSecondary: '',
  disabled: '',
  error: '',
  button: { text: '' },
};
const painted = (name: FilteredAnimation) =>
  plainDocument(
    name,
    getColorFilters(name, NO_COLORS).map(({ keypath }) => keypath),
  );

const PLAIN_PICTURE: PictureSource = {
  uri: "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='360' height='356'%3E%3Ccircle cx='180' cy='178' r='90' fill='%23888'/%3E%3C/svg%3E",
  width: 360,
  height: 356,
};

export const SEARCH = painted('SEARCH');
export const ENJOY = painted('ENJOY');
export const HOME = painted('HOME');
export const CONNECT = painted('CONNECT');
export const SWITCH = painted('SWITCH');
export const MAP = painted('MAP');
export const NO_DEVICE = painted('NO_DEVICE');
export const COMPLETED = painted('COMPLETED');
export const COMPLETED_VACUUM = plainDocument('COMPLETED_VACUUM');
export const CONNECT_VACUUM = painted('CONNECT_VACUUM');
export const STANDBY = PLAIN_PICTURE;
export const DOCKING = PLAIN_PICTURE;
export const EDGE_CORNERS = PLAIN_PICTURE;
export const SPOT = PLAIN_PICTURE;
export const SURFACE_ECO = PLAIN_PICTURE;
export const SMART = PLAIN_PICTURE;
export const ERROR_ANIMATION = painted('ERROR_ANIMATION');
export const VACUUM_FRAME = PLAIN_PICTURE;
export const MUSIC_SYNC_DISCO_ACTIVE = plainDocument('MUSIC_SYNC_DISCO_ACTIVE');
export const MUSIC_SYNC_NOTE = plainDocument('MUSIC_SYNC_NOTE');
export const MUSIC_SYNC_DISCO_INACTIVE = plainDocument('MUSIC_SYNC_DISCO_INACTIVE');
export const AIR_QUALITY_ANIMATION_EXCELLENT = plainDocument('AIR_QUALITY_ANIMATION_EXCELLENT');
export const AIR_QUALITY_ANIMATION_GOOD = plainDocument('AIR_QUALITY_ANIMATION_GOOD');
export const AIR_QUALITY_ANIMATION_BAD = plainDocument('AIR_QUALITY_ANIMATION_BAD');
export const AIR_QUALITY_ANIMATION_VERY_BAD = plainDocument('AIR_QUALITY_ANIMATION_VERY_BAD');
export const AQI_OVERVIEW_EXCELLENT = plainDocument('AQI_OVERVIEW_EXCELLENT', ['Ring'], 360, 72);
export const AQI_OVERVIEW_GOOD = plainDocument('AQI_OVERVIEW_GOOD', ['Ring'], 360, 72);
export const AQI_OVERVIEW_BAD = plainDocument('AQI_OVERVIEW_BAD', ['Ring'], 360, 72);
export const AQI_OVERVIEW_VERY_BAD = plainDocument('AQI_OVERVIEW_VERY_BAD', ['Ring'], 360, 72);
export const AIR_PUVRA_SCAN_QR_CODE = plainDocument('AIR_PUVRA_SCAN_QR_CODE');
export const AIR_PUVRA_SCAN_QR_CODE_ERROR = plainDocument('AIR_PUVRA_SCAN_QR_CODE_ERROR');
export const AIR_PUVRA_SUCCESS = plainDocument('AIR_PUVRA_SUCCESS');
export const AIR_PUVRA_CONNECTING = plainDocument('AIR_PUVRA_CONNECTING');
export const DONE = plainDocument('DONE');
export const WAVE_SKIN = PLAIN_PICTURE;
export const LEAF_SKIN = PLAIN_PICTURE;
export const PET_SKIN = PLAIN_PICTURE;
export const AIR_PUVRA_HELP_CENTER = plainDocument('AIR_PUVRA_HELP_CENTER');
export const VC_HELP_CENTER = plainDocument('VC_HELP_CENTER');
export const BANDIX_HELP_CENTER = plainDocument('BANDIX_HELP_CENTER');
export const LAMP_HELP_CENTER = plainDocument('LAMP_HELP_CENTER');
export const LIFTMYGLOW_HELP_CENTER = plainDocument('LIFTMYGLOW_HELP_CENTER');
export const MAINTANANCE = plainDocument('MAINTANANCE');
export const AIR_PUVRA_FREE = PLAIN_PICTURE;
