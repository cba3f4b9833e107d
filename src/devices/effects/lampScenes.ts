import { natureSounds } from '#/core/appConfig/natureSounds';
import type { Effect } from './effect';

/** Red, green, blue, cold and warm white (0 to 65535), then the fade and the time to the next step in milliseconds. */
type Step = readonly [
  red: number,
  green: number,
  blue: number,
  cold: number,
  warm: number,
  fade: number,
  wait: number,
];

const FULL = 65_535;
const DIMMED = 35_535;

const script = (steps: readonly Step[], brightness = FULL): string =>
  steps
    .map(([red, green, blue, cold, warm, fade, wait]) =>
      [`5ch ${red} ${green} ${blue} ${cold} ${warm} ${brightness} ${fade};`, `p ${wait};`].join(''),
    )
    .join('');

/** Creates a step from a screen colour, whose 8-bit channels are scaled to 16 bits. */
function color(hex: string, fade: number, wait: number): Step {
  const channel = (position: number) => Number.parseInt(hex.slice(position, position + 2), 16) * 257;
  return [channel(1), channel(3), channel(5), 0, 0, fade, wait];
}

/** Shows the colours one after another, with the light almost off in between. */
const flashes = (
  colors: readonly string[],
  [fade, wait]: [number, number],
  [darkFade, darkWait]: [number, number],
): Step[] => colors.flatMap((hex) => [color(hex, fade, wait), color('#010101', darkFade, darkWait)]);

const constantLight = (red: number, green: number, blue: number, cold: number, warm: number): Step[] => [
  [red, green, blue, cold, warm, 500, 1000],
];

const colorAndWhiteLamps = { rgb_cwww: true, cwww: true };
const colorLamps = { rgb_cwww: true };
const colorLampsAndShield = { rgb_cwww: true, rgb: true };
const whiteLamps = { cwww: true };
const shield = { rgb: true };

const scene = (
  id: number,
  label: string,
  families: Partial<Effect>,
  colors: string[],
  steps: readonly Step[],
  brightness?: number,
): Effect => ({ id, label, colors, commands: script(steps, brightness), ...families });

const MINUTE = 60_000;
/**
 * Extends the last step of a scene that takes an hour, such as "Good night", to a whole day. Scenes repeat, so the
 * scene starts again at the same time on the next day.
 */
const UNTIL_TOMORROW = 23 * 60 * MINUTE;

export const lampScenes: Effect[] = [
  scene(100, 'Warm White', colorAndWhiteLamps, ['#FFECD8', '#FFA758'], constantLight(0, 0, 0, 0, 65_535)),
  scene(101, 'Daylight', colorAndWhiteLamps, ['#FCF4DD', '#FFFAF3'], constantLight(0, 0, 0, 40_631, 24_903)),
  scene(102, 'Cold White', colorAndWhiteLamps, ['#FFFFFF', '#B6DAFF'], constantLight(0, 0, 0, 65_535, 0)),
  scene(103, 'Night Light', colorLamps, ['#FFA758', '#D75C07'], constantLight(9830, 3276, 0, 1310, 0)),
  scene(104, 'Relax', colorLamps, ['#FFD9A8', '#F2994A'], constantLight(26_214, 6553, 0, 0, 22_937)),
  scene(105, 'TV Time', colorLampsAndShield, ['#7C93E0', '#22306E'], constantLight(6553, 9830, 36_044, 0, 0)),
  scene(106, 'Comfort', colorLamps, ['#FFE6C9', '#F7B267'], constantLight(13_107, 3276, 0, 3276, 42_597)),
  scene(107, 'Focused', colorLamps, ['#EAFCFF', '#81DFF0'], constantLight(0, 0, 26_214, 5000, 0)),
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
    ['#3B1C6E', '#8E2D8C', '#E0883A'],
    [
      color('#3a1478', 6000, 9000),
      color('#8a1e7a', 5000, 8000),
      color('#c8641e', 7000, 12_000),
      color('#28105a', 6000, 9000),
    ],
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
    ['#FFD6E0', '#FFE8C9', '#D9E4FF'],
    [color('#ff9eb8', 8000, 14_000), color('#ffc48a', 8000, 14_000), color('#a8bcff', 8000, 14_000)],
  ),
  scene(
    112,
    'Summer',
    colorLampsAndShield,
    ['#FFE45C', '#FF9F45', '#5CC8FF'],
    [
      color('#ffc81e', 3000, 8000),
      color('#ff7814', 4000, 8000),
      color('#ffa028', 3000, 6000),
      color('#28aaff', 5000, 10_000),
    ],
  ),
  scene(
    113,
    'Jungle',
    colorLampsAndShield,
    ['#0F5E2B', '#3FA34D', '#C6D84A'],
    [
      color('#0a6414', 5000, 9000),
      color('#1e9628', 6000, 11_000),
      color('#8caa14', 4000, 7000),
      color('#0a5028', 6000, 12_000),
    ],
  ),
  {
    ...scene(
      114,
      'Ocean',
      colorLampsAndShield,
      ['#0B4F8A', '#1FA2C8', '#9BE7E3'],
      [
        color('#0a3cb4', 7000, 9000),
        color('#0a82c8', 6000, 8000),
        color('#14beb4', 5000, 6500),
        color('#0a50a0', 8000, 10_500),
      ],
    ),
    sound: natureSounds.find(({ id }) => id === 13),
  },
  scene(
    115,
    'Fall',
    colorLampsAndShield,
    ['#8C2F1B', '#D9661F', '#E8B23A'],
    [
      color('#b43200', 6000, 12_000),
      color('#dc6400', 7000, 13_000),
      color('#c88c0a', 6000, 11_000),
      color('#8c1e00', 8000, 15_000),
    ],
  ),
  scene(
    116,
    'Sunset',
    colorLampsAndShield,
    ['#FFB347', '#F0553C', '#5B2A86'],
    [
      color('#ff960a', 12_000, 20_000),
      color('#ff500a', 14_000, 24_000),
      color('#c81e3c', 18_000, 30_000),
      color('#501482', 26_000, 56_000),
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
    ['#B8E986', '#FFC4DD', '#FFF3A3'],
    [
      color('#78dc32', 5000, 9000),
      color('#ff82b4', 5000, 9000),
      color('#ffdc50', 5000, 9000),
      color('#96e65a', 4000, 7000),
    ],
  ),
  scene(
    119,
    'Forest',
    colorLampsAndShield,
    ['#16401F', '#2F7D3B', '#8FB56A'],
    [color('#0a500a', 9000, 16_000), color('#287814', 10_000, 18_000), color('#5a8c28', 8000, 14_000)],
  ),
  scene(
    120,
    'Deep Sea',
    colorLampsAndShield,
    ['#02102E', '#073B75', '#0F7C8A'],
    [
      color('#00146e', 11_000, 19_000),
      color('#003c96', 12_000, 21_000),
      color('#006e78', 9000, 15_000),
      color('#000a50', 13_000, 24_000),
    ],
  ),
  scene(
    121,
    'Tropical',
    colorLampsAndShield,
    ['#00C2A8', '#FF5E8A', '#FFB52E'],
    [
      color('#00c896', 3000, 6000),
      color('#ff2864', 3500, 6500),
      color('#ff9600', 3000, 6000),
      color('#0096dc', 3500, 6000),
    ],
  ),
  scene(
    122,
    'Magic Mood',
    colorLampsAndShield,
    ['#FF6AD0', '#8BFFC7', '#96A0FF'],
    [
      color('#ff6ad0', 2400, 1180),
      color('#7684ff', 2200, 1110),
      color('#ff5353', 2800, 1200),
      [35_723, 55_535, 31_143, 0, 0, 2800, 1200],
      color('#96a0ff', 2400, 1040),
      color('#ffef71', 2400, 1000),
    ],
    DIMMED,
  ),
  scene(
    123,
    'Mystic Mountain',
    colorLampsAndShield,
    ['#5F4B9B', '#A58BD3', '#7FD1C7'],
    [
      color('#5a3cbe', 2600, 1200),
      color('#9664dc', 2200, 1100),
      color('#46beb4', 2400, 1150),
      color('#3c5ac8', 2800, 1200),
    ],
    DIMMED,
  ),
  scene(
    124,
    'Cotton Candy',
    colorLampsAndShield,
    ['#FFB7DE', '#B9D9FF', '#E3C4FF'],
    [
      color('#ff78be', 1800, 960),
      color('#78beff', 1600, 920),
      color('#be82ff', 2000, 1000),
      color('#ff9bd2', 1200, 910),
    ],
    DIMMED,
  ),
  scene(
    125,
    'Ice Cream',
    colorLampsAndShield,
    ['#FFF0C9', '#FFB3BA', '#BDECCF', '#8A5A44'],
    [
      color('#ffdc8c', 2000, 1050),
      color('#ff788c', 2200, 1100),
      color('#82e6aa', 2000, 1050),
      color('#b45a28', 2400, 1200),
    ],
    DIMMED,
  ),
  scene(126, 'Night Light', whiteLamps, ['#FFA758', '#D75C07'], constantLight(0, 0, 0, 0, 7535)),
  scene(127, 'Focused', shield, ['#EAFCFF', '#81DFF0'], constantLight(33_153, 57_311, 61_680, 0, 0)),
  scene(
    128,
    'Game Mode',
    colorLampsAndShield,
    ['#7A00FF', '#00E5FF', '#FF0055'],
    [
      color('#7800ff', 1000, 3000),
      color('#00c8ff', 1000, 3000),
      color('#ff0050', 1000, 3000),
      color('#00ff78', 1000, 3000),
    ],
  ),
  scene(
    129,
    'High Jinks',
    colorLampsAndShield,
    ['#FFD500', '#FF3D7F', '#00C8FF', '#7DFF5A'],
    [
      color('#ffc800', 135, 900),
      color('#ff1e6e', 135, 600),
      color('#00b4ff', 135, 900),
      color('#64ff32', 135, 600),
      color('#ff6400', 135, 1200),
    ],
  ),
  scene(
    130,
    'Chemical',
    colorLampsAndShield,
    ['#C6FF00', '#00FF85', '#00B3FF'],
    [
      color('#beff00', 100, 700),
      color('#00ff6e', 100, 500),
      color('#0096ff', 100, 700),
      color('#78ff00', 100, 2000),
    ],
  ),
  scene(
    131,
    'Anime',
    colorLampsAndShield,
    ['#FF4FA3', '#6C5CFF', '#35E0FF'],
    [
      color('#ff3c96', 80, 450),
      color('#5a46ff', 80, 450),
      color('#1ed2ff', 80, 450),
      color('#ffffff', 80, 120),
      color('#ff78c8', 80, 900),
    ],
  ),
  scene(
    132,
    'Vigor',
    colorLampsAndShield,
    ['#FF0000', '#FF7800', '#FFE600', '#00FF00', '#00FFC8', '#0064FF', '#7800FF', '#FF00B4'],
    flashes(
      ['#ff2828', '#ff7828', '#ffe628', '#28ff28', '#28ffc8', '#2864ff', '#7828ff', '#ff28b4'],
      [25, 950],
      [25, 50],
    ),
  ),
  scene(
    133,
    'Hands Up!',
    colorLampsAndShield,
    ['#FFFFFF', '#FF2D55', '#2D7BFF'],
    flashes(['#ffffff', '#ff1e46', '#ffffff', '#1e6eff'], [25, 950], [25, 50]),
  ),
  scene(
    134,
    'Rythm',
    colorLampsAndShield,
    ['#FF006E', '#8338EC', '#3A86FF'],
    flashes(['#ff0064', '#7828e6', '#2878ff'], [55, 935], [55, 65]),
  ),
  scene(
    135,
    'Continental',
    colorLampsAndShield,
    ['#0A3D91', '#FFD400', '#E10600'],
    flashes(['#0a3c96', '#ffc800', '#e60a00', '#ffffff'], [25, 950], [25, 50]),
  ),
  scene(
    136,
    'Good morning',
    colorLamps,
    ['#00000a', '#1e128d', '#6c6559', '#ffedc8'],
    [
      color('#00000a', 0, MINUTE),
      color('#1e128d', 10 * MINUTE, 9 * MINUTE),
      [0, 0, 0, 7864, 7864, 20 * MINUTE, 20 * MINUTE],
      [0, 0, 0, 15_728, 32_768, 30 * MINUTE, 30 * MINUTE + UNTIL_TOMORROW],
    ],
  ),
  scene(
    137,
    'Good evening',
    colorLamps,
    ['#ffedc8', '#ffb25e', '#d9541e', '#5a1a3c'],
    [
      [0, 0, 0, 9830, 39_321, 0, MINUTE],
      [0, 0, 0, 0, 32_767, 10 * MINUTE, 14 * MINUTE],
      [45_874, 13_107, 0, 0, 9830, 20 * MINUTE, 20 * MINUTE],
      color('#5a141e', 25 * MINUTE, 25 * MINUTE + UNTIL_TOMORROW),
    ],
  ),
  scene(
    138,
    'Good night',
    colorLamps,
    ['#ffb25e', '#b5451b', '#3a0d12', '#050102'],
    [
      [0, 0, 0, 0, 19_660, 0, MINUTE],
      [39_321, 9830, 0, 0, 3276, 15 * MINUTE, 14 * MINUTE],
      [19_660, 2570, 0, 0, 0, 20 * MINUTE, 20 * MINUTE],
      color('#050000', 25 * MINUTE, 25 * MINUTE + UNTIL_TOMORROW),
    ],
  ),
  scene(
    139,
    'Yoga',
    colorLamps,
    ['#ffe1b3', '#c9a7eb', '#8fd3c8'],
    [
      [0, 0, 0, 3276, 22_937, 0, MINUTE],
      color('#9664c8', 10 * MINUTE, 19 * MINUTE),
      color('#64b4a0', 10 * MINUTE, 20 * MINUTE),
      [0, 0, 0, 0, 26_214, 10 * MINUTE, 20 * MINUTE],
    ],
  ),
  scene(
    140,
    'Pomodoro',
    colorLamps,
    ['#ffffff', '#5fd38d'],
    [
      [0, 0, 0, 45_874, 19_660, 1000, 25 * MINUTE],
      [0, 39_321, 6553, 0, 0, 1000, 5 * MINUTE],
      [0, 0, 0, 45_874, 19_660, 1000, 25 * MINUTE],
      [0, 39_321, 6553, 0, 0, 1000, 5 * MINUTE],
      [0, 0, 0, 45_874, 19_660, 1000, 25 * MINUTE],
      [0, 39_321, 6553, 0, 0, 1000, 5 * MINUTE],
      [0, 0, 0, 45_874, 19_660, 1000, 25 * MINUTE],
      [0, 39_321, 6553, 0, 0, 1000, 15 * MINUTE],
    ],
  ),
  scene(
    141,
    'Pomodoro short',
    colorLamps,
    ['#ffffff', '#5fd38d'],
    [
      [0, 0, 0, 45_874, 19_660, 1000, 25 * MINUTE],
      [0, 39_321, 6553, 0, 0, 1000, 5 * MINUTE],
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
