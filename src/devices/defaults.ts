import type { RGBColor } from '../core/colors/colors';

/** Shown by the controls of a lamp until the lamp has reported its state. */
export const DefaultRGBColor: Readonly<RGBColor> = { red: 255, green: 255, blue: 255 };
export const DefaultBrightness: Readonly<{ percentage: number }> = { percentage: 50 };

/** The lowest brightness that the app shows and sets. A lamp that is on at 0 percent looks broken. */
export const DarkestBrightness: Readonly<{ percentage: number }> = { percentage: 1 };
/** In kelvin. */
export const DefaultColorTemperature = 2700;

/** How long a lamp fades to a new colour, in milliseconds. Sent with the colour. */
export const DefaultColorTransitionTime = 600;
export const DefaultColorTempTransitionTime = 600;

export const DEFAULT_TIME_ZONE = 'Europe/Berlin';

export const DEFAULT_ROOM_ICON = 'room_default';
