import { mixColor, type RGBColor } from '#/core/colors/colors';
import { rgbToHex } from '#/core/colors/colorTexts';
import { generateRandomInteger } from '#/core/numbers';
import type { Effect } from '#/devices/effects/effect';
import { type EffectStep, STEP_DURATION } from '#/devices/effects/effectCommands';

/** Devices use 16 bits per channel. People choose colours from 0 to 255, and whites in percent. */
export const MAXIMUM_RGB_VALUE = 255;
const COEFFICIENT_RGB = 257;
const COEFFICIENT_TEMP = 655.35;

const FULL = 65_535;
/** The highest random value of a white channel in a new step. More white would hide the colour of a coloured step. */
const MAX_RANDOM_WHITE = 32_560;

/** The lamp families that an effect is for. */
export type EffectFamilies = Pick<Effect, 'rgb_cwww' | 'cwww' | 'rgb'>;

export const hasColors = ({ rgb_cwww, rgb }: EffectFamilies): boolean => Boolean(rgb_cwww || rgb);
export const hasWhites = ({ rgb_cwww, cwww }: EffectFamilies): boolean => Boolean(rgb_cwww || cwww);

export function createStep(families: EffectFamilies): EffectStep {
  const color = () => (hasColors(families) ? generateRandomInteger(FULL) : 0);
  const white = () => (families.cwww ? generateRandomInteger(MAX_RANDOM_WHITE) : 0);
  return {
    red: color(),
    green: color(),
    blue: color(),
    coldWhite: white(),
    warmWhite: white(),
    brightness: FULL,
    transition: 0,
    duration: STEP_DURATION,
    key: crypto.randomUUID(),
  };
}

/** Returns the script that a device plays. `convertEffectCommand` reads it back. */
export const toCommands = (steps: readonly EffectStep[]): string =>
  steps
    .map(({ red, green, blue, coldWhite, warmWhite, brightness, transition, duration }) => {
      const channels = [red, green, blue, coldWhite, warmWhite, brightness, transition];
      return `5ch ${channels.join(' ')};p ${duration};`;
    })
    .join('');

/** Returns how long all steps take together, in milliseconds. A step's duration includes its fade. */
export const getTotalTime = (steps: readonly EffectStep[]): number =>
  steps.reduce((sum, { duration }) => sum + duration, 0);

/** The factors from displayed values to the devices' 16-bit values. */
const UNITS = {
  red: COEFFICIENT_RGB,
  green: COEFFICIENT_RGB,
  blue: COEFFICIENT_RGB,
  coldWhite: COEFFICIENT_TEMP,
  warmWhite: COEFFICIENT_TEMP,
};

type Channel = keyof typeof UNITS;
/** The channels as the editor shows them: colours from 0 to 255, whites in percent. */
export type ShownChannels = Record<Channel, number>;

const convert = <Channels extends Partial<ShownChannels>>(
  channels: Channels,
  toOther: (value: number, unit: number) => number,
) =>
  Object.fromEntries(
    (Object.keys(UNITS) as Channel[])
      .filter((name) => channels[name] !== undefined)
      .map((name) => [name, Math.round(toOther(channels[name]!, UNITS[name]))]),
  ) as { [Name in keyof Channels & Channel]: number };

export const toShownChannels = (step: ShownChannels): ShownChannels =>
  convert(step, (level, unit) => level / unit);

export const toStoredChannels = (shown: Partial<ShownChannels>): Partial<ShownChannels> =>
  convert(shown, (value, unit) => value * unit);

/** Returns the colour that shows the mixed light of all channels on the screen. */
export const getPreviewColor = ({ red, green, blue, warmWhite, coldWhite }: ShownChannels): RGBColor => ({
  red: mixColor(red, warmWhite, coldWhite, 255),
  green: mixColor(green, warmWhite, coldWhite, 220),
  blue: mixColor(blue, warmWhite, coldWhite, 150),
});

export const getStepColor = (step: EffectStep): string => rgbToHex(getPreviewColor(toShownChannels(step)));
