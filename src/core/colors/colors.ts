/** Channels range from 0 to 255. */
export interface RGBColor {
  red: number;
  green: number;
  blue: number;
}

/** Highest warm-white and cold-white level of an effect, in percent. */
export const MAXIMUM_TEMP_VALUE = 100;

/**
 * Returns the share of a colour that is replaced by white light, from 0 to 1. From a white level of 50 % on, the whole
 * colour is replaced.
 */
const shareOf = (whiteLevel: number) => Math.min(1, (whiteLevel * 2) / MAXIMUM_TEMP_VALUE);

/**
 * Returns the apparent value of a colour channel when white light is added. Warm white moves it towards `warmTarget`,
 * and cold white towards 255.
 */
export function mixColor(channel: number, warmWhite: number, coldWhite: number, warmTarget = 255): number {
  const warmed = Math.round(channel + (warmTarget - channel) * shareOf(warmWhite));
  return Math.round(warmed + (255 - warmed) * shareOf(coldWhite));
}

const randomChannel = () => Math.floor(Math.random() * 256);

export const getRandomRGBColor = (): RGBColor => ({
  red: randomChannel(),
  green: randomChannel(),
  blue: randomChannel(),
});

/** Whether a text is "#" with three or six hexadecimal digits. */
export const isValidHex = (text: string | null | undefined): boolean =>
  !!text && /^#(?:[0-9a-f]{3}){1,2}$/i.test(text);

/** Whether there is at least one colour, and all look the same. */
export const areAllColorsEqual = (colors: readonly RGBColor[]): boolean =>
  colors.length > 0 &&
  colors.every(
    ({ red, green, blue }) =>
      red === colors[0]!.red && green === colors[0]!.green && blue === colors[0]!.blue,
  );
