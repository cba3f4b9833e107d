import type { RGBColor } from '../core/colors/colors';
import { CleaningModes, SuctionPowerLevels } from './vacuum';

/** What the controls of a lamp show until it has reported its state. */
export const DefaultRGBColor: Readonly<RGBColor> = { red: 255, green: 255, blue: 255 };
export const DefaultBrightness: Readonly<{ percentage: number }> = { percentage: 50 };
/** In kelvin. */
export const DefaultColorTemperature = 2700;

/** Milliseconds a lamp takes to change, sent along with the new value. */
export const DefaultColorTransitionTime = 600;
export const DefaultColorTempTransitionTime = 600;

/** What a new task of a routine, timer or automation starts with. */
export const DEFAULT_BRIGHTNESS = 50;
export const DEFAULT_FADE_IN = 0;
export const DEFAULT_FADE_OUT = 0;
export const DEFAULT_VACUUM_CLEANER_MODE = CleaningModes.SMART;
export const DEFAULT_VACUUM_CLEANER_SUCTION_POWER = SuctionPowerLevels.NORMAL;
export const DEFAULT_TIME_ZONE = 'Europe/Berlin';

export const DEFAULT_ROOM_ICON = 'room_default';
