export type {
  AnimationSource,
  ColorFilter,
  LottieDocument,
  LottieLayer,
  PictureSource,
} from './AnimationSource';
export {
  AIR_QUALITY_ANIMATION_BAD,
  AIR_QUALITY_ANIMATION_EXCELLENT,
  AIR_QUALITY_ANIMATION_GOOD,
  AIR_QUALITY_ANIMATION_VERY_BAD,
  AQI_OVERVIEW_BAD,
  AQI_OVERVIEW_EXCELLENT,
  AQI_OVERVIEW_GOOD,
  AQI_OVERVIEW_VERY_BAD,
} from './airQuality';
export {
  type FilterColors,
  type FilteredAnimation,
  getColorFilters,
  getSingleColorFilters,
} from './colorFilters';
export { CONNECT, CONNECT_VACUUM } from './connecting';
export { MUSIC_SYNC_DISCO_ACTIVE, MUSIC_SYNC_DISCO_INACTIVE } from './discoBall';
export { ERROR_ANIMATION } from './errorScene';
export { AIR_PUVRA_SCAN_QR_CODE, AIR_PUVRA_SCAN_QR_CODE_ERROR } from './filterScan';
export { COMPLETED, ENJOY } from './holding';
export { HOME, MAP, SWITCH } from './home';
export { MUSIC_SYNC_NOTE } from './musicNote';
export { AIR_PUVRA_CONNECTING, COMPLETED_VACUUM, DONE, MAINTANANCE } from './outcomes';
export {
  AIR_PUVRA_FREE,
  DOCKING,
  EDGE_CORNERS,
  LEAF_SKIN,
  PET_SKIN,
  SMART,
  SPOT,
  STANDBY,
  SURFACE_ECO,
  VACUUM_FRAME,
  WAVE_SKIN,
} from './pictures';
export { AIR_PUVRA_SUCCESS } from './purifierSuccess';
export {
  AIR_PUVRA_HELP_CENTER,
  BANDIX_HELP_CENTER,
  LAMP_HELP_CENTER,
  LIFTMYGLOW_HELP_CENTER,
  VC_HELP_CENTER,
} from './resetting';
export { NO_DEVICE, SEARCH } from './searching';
