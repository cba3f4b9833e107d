import { mixColor, type RGBColor } from '#/core/colors/colors';
import { rgbToHex } from '#/core/colors/colorTexts';
import { generateRandomInteger } from '#/core/numbers';
import type { Effect } from '#/devices/effects/effect';
import { type EffectStep, STEP_DURATION } from '#/devices/effects/effectCommands';

/** Channels are 16 bits wide on the devices; people choose colours up to 255 and whites in percent. */
export const MAXIMUM_RGB_VALUE = 255;
const COEFFICIENT_RGB = 257;
const COEFFICIENT_TEMP = 655.35;

const FULL = 65_535;
/** A new step shows at most this much white, so that white doesn't cover its colour. */
const HALF_WHITE = 32_560;

export type EffectFamilies = Pick<Effect, 'rgb_cwww' | 'cwww' | 'rgb'>;

export const hasColors = ({ rgb_cwww, rgb }: EffectFamilies): boolean => Boolean(rgb_cwww || rgb);
export const hasWhites = ({ rgb_cwww, cwww }: EffectFamilies): boolean => Boolean(rgb_cwww || cwww);

export function createStep(families: EffectFamilies): EffectStep {
  const color = () => (hasColors(families) ? generateRandomInteger(FULL) : 0);
  const white = () => (families.cwww ? generateRandomInteger(HALF_WHITE) : 0);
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

/** What a device plays; `convertEffectCommand` reads it back. */
export const toCommands = (steps: readonly EffectStep[]): string =>
  steps
    .map(({ red, green, blue, coldWhite, warmWhite, brightness, transition, duration }) => {
      const channels = [red, green, blue, coldWhite, warmWhite, brightness, transition];
      return `5ch ${channels.join(' ')};p ${duration};`;
    })
    .join('');

/** A step fades within its own time. */
export const getTotalTime = (steps: readonly EffectStep[]): number =>
  steps.reduce((sum, { duration }) => sum + duration, 0);

/** How much of a step's channel makes one unit for people. */
const UNITS = {
  red: COEFFICIENT_RGB,
  green: COEFFICIENT_RGB,
  blue: COEFFICIENT_RGB,
  coldWhite: COEFFICIENT_TEMP,
  warmWhite: COEFFICIENT_TEMP,
};

type Channel = keyof typeof UNITS;
/** Colours up to 255 and whites in percent. */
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

/** How a screen shows the light of all channels together. */
export const getPreviewColor = ({ red, green, blue, warmWhite, coldWhite }: ShownChannels): RGBColor => ({
  red: mixColor(red, warmWhite, coldWhite, 255),
  green: mixColor(green, warmWhite, coldWhite, 220),
  blue: mixColor(blue, warmWhite, coldWhite, 150),
});

export const getStepColor = (step: EffectStep): string => rgbToHex(getPreviewColor(toShownChannels(step)));
