export const AIR_PUVRA_RUN_MODE_TRAIT_ID = '@core/traits/run-mode';
export const AIR_PUVRA_FAN_POWER_TRAIT_ID = '@core/traits/p-level';
export const AIR_PUVRA_PET_MODE_TIMER_TRAIT_ID = '@core/traits/pet-tm';
export const AIR_PUVRA_FILTER_TYPE_TRAIT_ID = '@core/traits/filter-type';
export const AIR_PUVRA_MODE_TRAIT_ID = '@core/traits/color-mode';
export const AIR_PUVRA_CHILD_LOCK_TRAIT_ID = '@core/traits/child-lock';
export const AIR_PUVRA_KEY_TONE_TRAIT_ID = '@core/traits/key-tone';
export const AIR_PUVRA_IONIZATION_SWITCH_TRAIT_ID = '@core/traits/anion-switch';
export const AIR_PUVRA_PANEL_SWITCH_TRAIT_ID = '@core/traits/pl-switch';
export const AIR_PUVRA_PANEL_BRIGHTNESS_TRAIT_ID = '@core/traits/pl-brightness';
export const AIR_PUVRA_SLEEP_BRIGHTNESS_TRAIT_ID = '@core/traits/slp-bright';
/** The trait that is 1 if the purifier's light shows the air quality, and 0 if the user controls the light. */
export const AIR_PUVRA_AIR_QUALITY_SWITCH_TRAIT_ID = '@core/traits/aqil-switch';

/** The values of "mode" that only purifiers report. The field may also contain a colour mode, as with lamps. */
export const AirPuvraMode = { GENERAL: 'general', SCENARIO: 'scenario' } as const;
export type AirPuvraMode = (typeof AirPuvraMode)[keyof typeof AirPuvraMode];
