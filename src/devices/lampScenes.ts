/*
 * Builds the light scenes, each an `Effect` whose `commands` string is the script for a lamp. A
 * scene begins as a list of numeric steps, either written out or made by `color`, `flashes` or
 * `still`; `scene` has `script` turn them into text and adds the lamp families. Routines and
 * automations store the ids, so a scene has to keep its number. Labels can occur twice: "Night
 * Light" is both 103 and 126.
 */
import { natureSounds } from '#/core/appConfig/natureSounds';
import type { Effect } from './effect';

/** Red, green, blue, cold white, warm white (0 to 65535), then the fade to it and the wait in milliseconds. */
type Step = readonly [
  red: number,
  green: number,
  blue: number,
  cold: number,
  warm: number,
  fade: number,
  wait: number,
];

/**
 * The largest 16-bit number, and the brightness of a scene that doesn't pass one.
 */
const FULL = 65_535;
/**
 * About 54 % of `FULL`. It dims a whole scene while the steps keep their channel values.
 * `testing/readScenes.ts` recognises exactly this number as "dimmed", so both have to change
 * together.
 */
const MILD = 35_535;

/**
 * Writes each step as a colour command and a pause, with no space after the semicolons. The
 * brightness is the same for the whole scene and goes in front of the fade: `[9830, 3276, 0, 1310,
 * 0, 500, 1000]` becomes `5ch 9830 3276 0 1310 0 65535 500;p 1000;`. A device has room for 600
 * characters, and "Vigor" needs exactly that many: eight colours of 41 characters and eight dark
 * steps of 34. One more digit in its waits would be too long.
 */
const script = (steps: readonly Step[], brightness = FULL): string =>
  steps
    .map(([red, green, blue, cold, warm, fade, wait]) =>
      [`5ch ${red} ${green} ${blue} ${cold} ${warm} ${brightness} ${fade};`, `p ${wait};`].join(''),
    )
    .join('');

/** A step in a colour of the screen; each of its bytes fills both bytes of a channel. */
function color(hex: string, fade: number, wait: number): Step {
  // `position` is where a byte's first digit stands, after the "#" at 0. `5a` is 90, and 90 * 257
  // = 23,130, which is `5a5a`. With a factor of 256, `ff` would only reach 65,280 instead of
  // 65,535. All six digits are needed: a short form such as `#fff` would put `NaN` into the
  // script.
  const channel = (position: number) => Number.parseInt(hex.slice(position, position + 2), 16) * 257;
  // Both white channels stay at 0, so even `#ffffff` in "Hands Up!" is mixed from red, green and
  // blue. Steps with white light have to be written out as numbers.
  return [channel(1), channel(3), channel(5), 0, 0, fade, wait];
}

/** The colours one after another with the light almost out in between. */
const flashes = (colors: readonly string[], wait: number, dark: Step = color('#010101', 25, 50)): Step[] =>
  colors.flatMap((hex) => [color(hex, 25, wait), dark]);

/** One light that stays. */
const still = (red: number, green: number, blue: number, cold: number, warm: number): Step[] => [
  [red, green, blue, cold, warm, 500, 1000],
];

/**
 * `scene` spreads one of these five objects into each effect. This one belongs to scenes that
 * leave red, green and blue at 0 throughout, such as "Daylight" and "Sunrise".
 */
const colorAndWhiteLamps = { rgb_cwww: true, cwww: true };
/**
 * For scenes that use both coloured and white channels, as "Pomodoro" does with white for 25
 * minutes and then green for the pause.
 */
const colorLamps = { rgb_cwww: true };
/**
 * These scenes do without the white channels, except for "Fireplace", which adds a little warm
 * white to its red.
 */
const colorLampsAndShield = { rgb_cwww: true, rgb: true };
/**
 * For the second "Night Light", which uses warm white alone, where scene 103 mixes red, green and
 * cold white.
 */
const whiteLamps = { cwww: true };
/**
 * For the second "Focused", which replaces the cold white of scene 107 with a mixture of red,
 * green and blue.
 */
const shield = { rgb: true };

/**
 * `colors` doesn't influence the script, so a change to the light itself belongs in `steps`. A
 * `brightness` that is left out reaches `script` as `undefined`, and the default `FULL` applies.
 * `families` is spread last, so a `label` or `commands` in it would replace the one built here.
 * "Fireplace" and "Ocean" spread the finished scene again to add a sound, which is `undefined` if
 * `natureSounds` has no such id.
 */
const scene = (
  id: number,
  label: string,
  families: Partial<Effect>,
  colors: string[],
  steps: readonly Step[],
  brightness?: number,
): Effect => ({ id, label, colors, commands: script(steps, brightness), ...families });

/**
 * Fades and waits are in milliseconds, so `25 * MINUTE` is 1,500,000. A fade runs during the wait,
 * so a scene's length is the sum of its waits: "Yoga" takes 1 + 19 + 25 + 15 = 60 minutes. In
 * "Pomodoro", each number becomes a step of 25 minutes and a pause of that length. With `flashes`,
 * the dark steps count as well: "Rythm" repeats after 4 * (435 + 65) = 2000 milliseconds.
 */
const MINUTE = 60_000;

/** The light scenes that come with the app. */
export const lampScenes: Effect[] = [
  scene(100, 'Warm White', colorAndWhiteLamps, ['#FFECD8', '#FFA758'], still(0, 0, 0, 0, 65_535)),
  scene(101, 'Daylight', colorAndWhiteLamps, ['#FCF4DD', '#FFFAF3'], still(0, 0, 0, 40_631, 24_903)),
  scene(102, 'Cold White', colorAndWhiteLamps, ['#FFFFFF', '#B6DAFF'], still(0, 0, 0, 65_535, 0)),
  scene(103, 'Night Light', colorLamps, ['#FFA758', '#D75C07'], still(9830, 3276, 0, 1310, 0)),
  scene(104, 'Relax', colorLamps, ['#FFD9A8', '#F2A65A'], still(13_107, 3276, 0, 0, 32_767)),
  scene(105, 'TV Time', colorLampsAndShield, ['#5B6CFF', '#2B2F8F'], still(6553, 7864, 36_044, 0, 0)),
  scene(106, 'Comfort', colorLamps, ['#FFE3C2', '#FFB877'], still(9830, 1966, 0, 3276, 45_874)),
  scene(107, 'Focused', colorLamps, ['#EAFCFF', '#81DFF0'], still(0, 0, 26_214, 5000, 0)),
  {
    ...scene(
      108,
      'Fireplace',
      colorLampsAndShield,
      ['#CD3700', '#CD0000', '#CD6600'],
      [
        [32_767, 0, 0, 0, 1500, 500, 500],
        [55_535, 200, 0, 0, 2000, 500, 500],
      ],
    ),
    sound: natureSounds.find(({ id }) => id === 8),
  },
  scene(
    109,
    'Jazz Club',
    colorLampsAndShield,
    ['#3B1E6D', '#8E2F5C', '#D98B3A'],
    [color('#5a1e78', 4000, 9000), color('#a02850', 6000, 12_000), color('#c86414', 5000, 10_000)],
  ),
  scene(
    110,
    'Romantic',
    colorLampsAndShield,
    ['#B20C26', '#CC1933', '#EE6AA7'],
    [
      [58_981, 6553, 16_383, 0, 0, 1000, 7400],
      [45_874, 3276, 9830, 0, 0, 4400, 6600],
      [52_428, 6553, 13_107, 0, 0, 8800, 15_200],
      [41_287, 0, 0, 0, 0, 4400, 13_200],
    ],
  ),
  scene(
    111,
    'Gentle',
    colorLampsAndShield,
    ['#F7C6D9', '#C9B6F2', '#B5E0E8'],
    [color('#dc8caa', 12_000, 20_000), color('#a08cdc', 14_000, 22_000), color('#78b4be', 12_000, 20_000)],
  ),
  scene(
    112,
    'Summer',
    colorLampsAndShield,
    ['#FFD23F', '#FF8C42', '#3BCEAC'],
    [
      color('#ffb400', 3000, 8000),
      color('#ff6e14', 5000, 9000),
      color('#ffd250', 4000, 8000),
      color('#28b496', 6000, 10_000),
    ],
  ),
  scene(
    113,
    'Jungle',
    colorLampsAndShield,
    ['#0B6E4F', '#6BBF59', '#C5D86D'],
    [
      color('#0a6e32', 5000, 11_000),
      color('#3ca028', 4000, 7000),
      color('#96aa1e', 3000, 5000),
      color('#00501e', 7000, 14_000),
    ],
  ),
  {
    ...scene(
      114,
      'Ocean',
      colorLampsAndShield,
      ['#0A3D91', '#1F8AC0', '#7FE0E6'],
      [
        color('#0028a0', 6000, 9000),
        color('#0078be', 5000, 7000),
        color('#28bec8', 4000, 5500),
        color('#003c82', 8000, 12_000),
      ],
    ),
    sound: natureSounds.find(({ id }) => id === 13),
  },
  scene(
    115,
    'Fall',
    colorLampsAndShield,
    ['#8C2F1B', '#D9772B', '#E8B04A'],
    [color('#a02d0a', 6000, 12_000), color('#d26414', 5000, 10_000), color('#dc9628', 7000, 13_000)],
  ),
  scene(
    116,
    'Sunset',
    colorLampsAndShield,
    ['#FFB347', '#FF5E3A', '#6A2C70'],
    [
      color('#ff9628', 1000, 14_000),
      color('#ff461e', 18_000, 30_000),
      color('#b41e3c', 22_000, 42_000),
      color('#46145a', 26_000, 56_000),
    ],
  ),
  scene(
    117,
    'Party',
    colorLampsAndShield,
    ['#FF0000', '#0000FF', '#00FF00'],
    [
      [55_704, 0, 0, 0, 0, 132, 550],
      [0, 55_704, 0, 0, 0, 132, 550],
      [0, 0, 55_704, 0, 0, 132, 550],
      [28_180, 0, 27_524, 0, 0, 132, 272],
      [0, 28_180, 27_524, 0, 0, 132, 272],
    ],
  ),
  scene(
    118,
    'Spring',
    colorLampsAndShield,
    ['#F9A8D4', '#A3E635', '#FDE68A'],
    [color('#eb78aa', 5000, 9000), color('#82c81e', 6000, 10_000), color('#f0c850', 5000, 9000)],
  ),
  scene(
    119,
    'Forest',
    colorLampsAndShield,
    ['#14532D', '#3F7D3A', '#9DBF6A'],
    [color('#0f5a28', 9000, 16_000), color('#327828', 8000, 14_000), color('#789646', 7000, 11_000)],
  ),
  scene(
    120,
    'Deep Sea',
    colorLampsAndShield,
    ['#020B3A', '#0B2F7A', '#0E6F8F'],
    [color('#000a5a', 10_000, 20_000), color('#001e96', 12_000, 18_000), color('#005a82', 9000, 15_000)],
  ),
  scene(
    121,
    'Tropical',
    colorLampsAndShield,
    ['#FF4F79', '#FFB400', '#00C2A8'],
    [
      color('#fa3264', 500, 840),
      color('#ffa000', 3000, 6000),
      color('#00be8c', 4000, 7000),
      color('#1482d2', 3500, 6500),
    ],
  ),
  scene(
    122,
    'Magic Mood',
    colorLampsAndShield,
    ['#FF6AD0', '#8BFFC7', '#96A0FF'],
    [
      [65_535, 27_242, 53_456, 0, 0, 2400, 1180],
      [30_326, 33_924, 65_535, 0, 0, 2200, 1110],
      [65_535, 21_331, 21_331, 0, 0, 2800, 1200],
      [35_723, 55_535, 31_143, 0, 0, 2800, 1200],
      [38_550, 41_120, 65_535, 0, 0, 2400, 1040],
      [65_535, 61_423, 29_041, 0, 0, 2400, 1000],
    ],
    MILD,
  ),
  scene(
    123,
    'Mystic Mountain',
    colorLampsAndShield,
    ['#4B3F72', '#417B5A', '#A5C4D4'],
    [
      color('#6446b4', 2800, 1200),
      color('#3c8c64', 2600, 1150),
      color('#78a0c8', 2400, 1100),
      color('#5a3282', 2800, 1200),
    ],
    MILD,
  ),
  scene(
    124,
    'Cotton Candy',
    colorLampsAndShield,
    ['#FFB7E3', '#C7B8FF', '#A6E3FF'],
    [color('#ff82c8', 2000, 1000), color('#aa8cff', 2200, 1050), color('#78c8ff', 2000, 1000)],
    MILD,
  ),
  scene(
    125,
    'Ice Cream',
    colorLampsAndShield,
    ['#FFF1C9', '#FFA8B8', '#B8F2D0'],
    [
      color('#ffdc96', 1200, 910),
      color('#ff788c', 1600, 950),
      color('#96f0b4', 1600, 950),
      color('#c88c5a', 1400, 930),
    ],
    MILD,
  ),
  scene(126, 'Night Light', whiteLamps, ['#FFA758', '#D75C07'], still(0, 0, 0, 0, 7535)),
  scene(127, 'Focused', shield, ['#EAFCFF', '#81DFF0'], still(33_153, 57_311, 61_680, 0, 0)),
  scene(
    128,
    'Game Mode',
    colorLampsAndShield,
    ['#7A00FF', '#00E5FF', '#FF0080'],
    [color('#7800ff', 1000, 3000), color('#00dcff', 1000, 3000), color('#ff0078', 1000, 3000)],
  ),
  scene(
    129,
    'High Jinks',
    colorLampsAndShield,
    ['#FFEA00', '#FF3D9A', '#00D5FF'],
    [
      color('#ffdc00', 120, 400),
      color('#ff328c', 120, 250),
      color('#00c8ff', 120, 400),
      color('#78ff00', 120, 250),
    ],
  ),
  scene(
    130,
    'Chemical',
    colorLampsAndShield,
    ['#B6FF00', '#00FF85', '#FFF200'],
    [color('#aaff00', 135, 900), color('#00ff78', 135, 600), color('#f0e600', 135, 300)],
  ),
  scene(
    131,
    'Anime',
    colorLampsAndShield,
    ['#FF5DA2', '#5D8BFF', '#FFE45D'],
    [color('#ff5096', 100, 2000), color('#5082ff', 100, 1500), color('#ffdc50', 100, 1000)],
  ),
  scene(
    132,
    'Vigor',
    colorLampsAndShield,
    ['#FF5A36', '#FFC23C', '#4BE38A', '#4A7DFF'],
    flashes(['#ff5028', '#ff8c28', '#ffdc32', '#78ff3c', '#32ffa0', '#32b4ff', '#6450ff', '#ff3cb4'], 500),
  ),
  scene(
    133,
    'Hands Up!',
    colorLampsAndShield,
    ['#FF0055', '#FFFFFF', '#0055FF'],
    flashes(['#ff0050', '#ffffff', '#0050ff', '#ffffff'], 350),
  ),
  scene(
    134,
    'Rythm',
    colorLampsAndShield,
    ['#FF8A00', '#E5007D', '#5B2EFF'],
    flashes(['#ff8200', '#e60078', '#5028ff', '#00c878'], 435, color('#010101', 55, 65)),
  ),
  scene(
    135,
    'Continental',
    colorLampsAndShield,
    ['#0038A8', '#FFFFFF', '#D60000'],
    flashes(['#0032c8', '#ffffff', '#dc0000'], 1000),
  ),
  scene(
    136,
    'Good morning',
    colorLamps,
    ['#00000a', '#1e128d', '#6c6559', '#ffedc8'],
    [
      [0, 0, 2570, 0, 0, 0, MINUTE],
      [7710, 4626, 36_237, 0, 0, 10 * MINUTE, 9 * MINUTE],
      [0, 0, 0, 7864, 7864, 20 * MINUTE, 20 * MINUTE],
      [0, 0, 0, 15_728, 32_768, 30 * MINUTE, 30 * MINUTE],
    ],
  ),
  scene(
    137,
    'Good evening',
    colorLamps,
    ['#ffe9c9', '#ffb765', '#c8541e'],
    [
      [0, 0, 0, 7864, 45_874, 0, MINUTE],
      [0, 0, 0, 0, 39_321, 15 * MINUTE, 14 * MINUTE],
      [19_660, 3932, 0, 0, 19_660, 20 * MINUTE, 20 * MINUTE],
      [26_214, 5242, 0, 0, 6553, 25 * MINUTE, 25 * MINUTE],
    ],
  ),
  scene(
    138,
    'Good night',
    colorLamps,
    ['#d9772b', '#7a2a12', '#0a0203'],
    [
      [26_214, 6553, 0, 0, 6553, 0, MINUTE],
      [19_660, 3276, 0, 0, 0, 15 * MINUTE, 14 * MINUTE],
      [7864, 655, 0, 0, 0, 20 * MINUTE, 20 * MINUTE],
      [257, 0, 0, 0, 0, 25 * MINUTE, 25 * MINUTE],
    ],
  ),
  scene(
    139,
    'Yoga',
    colorLamps,
    ['#f2c9a1', '#b58bd9', '#5f7fd1'],
    [
      [13_107, 5242, 0, 0, 19_660, 0, MINUTE],
      [22_937, 11_796, 29_490, 0, 0, 15 * MINUTE, 19 * MINUTE],
      [9830, 14_417, 36_044, 0, 0, 20 * MINUTE, 25 * MINUTE],
      [13_107, 5242, 0, 0, 13_107, 10 * MINUTE, 15 * MINUTE],
    ],
  ),
  scene(
    140,
    'Pomodoro',
    colorLamps,
    ['#FFFFFF', '#5FD068'],
    [5, 5, 5, 15].flatMap((pause): Step[] => [
      [0, 0, 0, 45_874, 19_660, 1000, 25 * MINUTE],
      [0, 45_874, 6553, 0, 0, 1000, pause * MINUTE],
    ]),
  ),
  scene(
    141,
    'Pomodoro short',
    colorLamps,
    ['#FFFFFF', '#A4E8A0'],
    [
      [0, 0, 0, 45_874, 19_660, 1000, 25 * MINUTE],
      [0, 45_874, 6553, 0, 0, 1000, 5 * MINUTE],
    ],
  ),
  scene(
    142,
    'Sunrise',
    colorAndWhiteLamps,
    ['#050403', '#1a160f', '#4d422d', '#f7dca6', '#ffe3ab'],
    [
      [0, 0, 0, 0, 655, 1000, 1000],
      [0, 0, 0, 0, 3277, 10 * MINUTE, 10 * MINUTE],
      [0, 0, 0, 0, 9830, 10 * MINUTE, 10 * MINUTE],
      [0, 0, 0, 6554, 31_181, 10 * MINUTE, 10 * MINUTE],
      [0, 0, 0, 6554, 58_982, 0, 720 * MINUTE],
    ],
  ),
];
