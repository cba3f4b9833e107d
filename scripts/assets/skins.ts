/*
 * Draws the background pictures of the themes as SVG markup, each by a function that gets the
 * height for a width of 100 units. Most vertical places are shares of this height, so a picture
 * adapts to the shape of the screen, while sizes of objects such as flowers stay fixed. A skin
 * starts with its sky or landscape and adds layers from back to front. `skins` makes them
 * available by file name.
 */
import {
  blurred,
  box,
  circle,
  ellipse,
  glow,
  line,
  linear,
  moved,
  path,
  ridge,
  scattered,
  sky,
} from './drawing.ts';
import { emptyBeach, snowyHills } from './landscapes.ts';
import { grass, moon, snowflakes, stars } from './nature.ts';

/**
 * Draws the background picture of a theme. Text is shown directly on it, so the picture has to be calm, and light under
 * dark text or dark under light text. The tabs cover the bottom twelfth, so only the ground is drawn there.
 */
type Skin = (height: number) => string;

/**
 * The opacity applies to the group as a whole, so shapes that overlap inside it don't show through
 * each other.
 */
const faint = (opacity: number, content: string) => `<g opacity="${opacity}">${content}</g>`;

/**
 * The circles reach beyond the edges and are blurred together, which leaves broad patches of
 * colour without outlines.
 */
const soft = (height: number, colors: [string, string, string]) =>
  blurred(
    12,
    circle(12, height * 0.12, 34, colors[0]) +
      circle(96, height * 0.46, 40, colors[1]) +
      circle(14, height * 0.9, 44, colors[2]),
  );

const light: Skin = (height) =>
  sky(height, ['#F6F5F2', '#E9E9EC']) + soft(height, ['#FFF2B5', '#E3E6F4', '#FBE9D2']);

const dark: Skin = (height) =>
  sky(height, ['#1A1C23', '#14161C']) + soft(height, ['#3A3524', '#232B42', '#2E2433']);

/**
 * The lines fade from row to row: 0.32, 0.25, 0.18 and 0.11. A sixth row would get a negative
 * opacity.
 */
const oled: Skin = (height) =>
  sky(height, ['#000000', '#000000']) +
  [0, 1, 2, 3]
    .map((row) =>
      line(
        `M-5 ${height * 0.78 + row * 9}C30 ${height * 0.7 + row * 6} 60 ${height * 0.92 + row * 4} 105 ${height * 0.74 + row * 9}`,
        '#FFE552',
        0.25,
        0.32 - row * 0.07,
      ),
    )
    .join('');

/**
 * The last layer is a veil that darkens everything below it. The final two digits of its colours
 * are the opacity, from 0 at the top to 60 % and then 70 % at the bottom, so the snow on the
 * ground is dimmed the most.
 */
const winterNight: Skin = (height) =>
  snowyHills(height, true, faint(0.3, moon(74, height * 0.22, 7))) +
  faint(0.3, snowflakes(height, 5, 70)) +
  linear(['#0B1A4500', '#0B1A4599', '#0B1A45B3'], (fill) => box(0, 0, 100, height, fill));

const vanteri: Skin = (height) =>
  sky(height, ['#0A070B', '#160A14', '#050406']) +
  blurred(
    9,
    ellipse(88, height * 0.16, 34, 22, '#5A2468', 0.55) + ellipse(6, height * 0.82, 40, 26, '#3C1020', 0.8),
  ) +
  [0, 1, 2, 3, 4]
    .map((ring) =>
      line(
        `M${108 - ring * 3} ${height * 0.3 + ring * 12}C${60 - ring * 6} ${height * 0.4} ${50 - ring * 5} ${height * 0.66} ${-8} ${height * 0.62 + ring * 12}`,
        '#E9BDFF',
        0.3,
        0.38 - ring * 0.07,
      ),
    )
    .join('');

/**
 * Each petal is an ellipse whose lower end touches the origin, and it is repeated every 72
 * degrees. Turns from 0 to 72 therefore cover every way a blossom can look.
 */
const blossom = (x: number, y: number, size: number, color: string, turn: number) =>
  moved(
    x,
    y,
    [0, 72, 144, 216, 288].map((angle) => moved(0, 0, ellipse(0, -2.3, 1.6, 2.3, color), 1, angle)).join('') +
      circle(0, 0, 1, '#F6C64F'),
    size,
    turn,
  );

/**
 * `area` holds left, top, right and bottom, and has to surround the path `d`, because the blossoms
 * are scattered over the area and don't follow the line. Their sizes range from 0.7 to 1.4.
 */
const twig = (d: string, seed: number, area: [number, number, number, number]) =>
  line(d, '#EADFD0', 1.1) +
  scattered(seed, 16, area, (x, y, random) =>
    blossom(x, y, 0.7 + random() * 0.7, random() < 0.5 ? '#FFD9E3' : '#FFFFFF', random() * 72),
  );

/**
 * The ridge further down is painted later and so lies in front. The flowers have their centres
 * between 0.85 and 0.91 of the height, just above the tabs, which begin at about 0.917.
 */
const spring: Skin = (height) =>
  sky(height, ['#E2F6F4', '#EFFBE2', '#DDF3C4']) +
  glow(22, height * 0.16, 50, '#FFFBD6', 0.9) +
  faint(
    0.6,
    twig(`M104 ${height * 0.04}C84 ${height * 0.05} 74 ${height * 0.1} 58 ${height * 0.09}`, 91, [
      58,
      height * 0.03,
      100,
      height * 0.13,
    ]),
  ) +
  path(
    ridge(
      [0.8, 0.76, 0.82, 0.78, 0.81].map((y) => y * height),
      height,
    ),
    '#CDEBAE',
  ) +
  path(
    ridge(
      [0.86, 0.89, 0.84, 0.88, 0.85].map((y) => y * height),
      height,
    ),
    '#C8E9A9',
  ) +
  grass(92, 80, height * 0.93, height + 4, ['#BCE39D', '#C3E8A7', '#B5DE95']) +
  scattered(93, 16, [3, height * 0.85, 97, height * 0.91], (x, y, random) =>
    blossom(
      x,
      y,
      0.6 + random() * 0.5,
      ['#FFFFFF', '#FFE58A', '#FFC9DA'][Math.floor(random() * 3)]!,
      random() * 72,
    ),
  );

/**
 * The white veil makes the beach light enough for dark text: a channel of 100 becomes 0.6 * 255 +
 * 0.4 * 100 = 193.
 */
const sunny: Skin = (height) => emptyBeach(height, false) + faint(0.6, box(0, 0, 100, height, '#FFFFFF'));

/**
 * The wings span 24 units at size 1, so a bat of size 0.8 is about 19 units wide.
 */
const bat = (x: number, y: number, size: number) =>
  moved(
    x,
    y,
    path(
      'M0 -1C1 -3 1.4 -3 1.6 -1.6C5 -4.6 9 -4.4 12 -2C9.4 -2 8.6 0 8 2C6.6 0.6 5 0.8 4 2.4C3 1 1 1.4 0 3C-1 1.4 -3 1 -4 2.4C-5 0.8 -6.6 0.6 -8 2C-8.6 0 -9.4 -2 -12 -2C-9 -4.4 -5 -4.6 -1.6 -1.6C-1.4 -3 -1 -3 0 -1Z',
      '#07050C',
    ),
    size,
  );

/**
 * The stalk comes first, so that the ribs cover its foot, and the middle rib comes after the outer
 * ones to lie in front of them.
 */
const pumpkin = (x: number, y: number, size: number) =>
  moved(
    x,
    y,
    path('M-0.8 -8q0 -3 2.4 -4l1 1q-1.4 1 -1.4 3Z', '#3F5B33') +
      ellipse(-4.6, 0, 5.4, 7.6, '#8E4314') +
      ellipse(4.6, 0, 5.4, 7.6, '#8E4314') +
      ellipse(0, 0, 5, 8, '#A9521A') +
      path(
        'M-5 -1.5L-3 -4.5L-1 -1.5ZM1 -1.5L3 -4.5L5 -1.5ZM-6 1.5Q0 4 6 1.5Q4 6 0 6Q-4 6 -6 1.5Z',
        '#C58A2C',
      ),
    size,
  );

/**
 * The tree stands between the two ridges in the order of painting. The pumpkins are small enough
 * to end above the tabs: at a height of 178, the larger one reaches 0.885 * 178 + 0.6 * 8, about
 * 162, and the tabs begin at 163.
 */
const spooky: Skin = (height) =>
  sky(height, ['#0D0917', '#1E1230', '#2A173A']) +
  stars(height * 0.7, 95) +
  faint(0.09, moon(74, height * 0.15, 9)) +
  bat(60, height * 0.13, 0.8) +
  bat(84, height * 0.22, 0.55) +
  bat(26, height * 0.2, 0.45) +
  path(
    ridge(
      [0.8, 0.75, 0.79, 0.74, 0.78].map((y) => y * height),
      height,
    ),
    '#150C20',
  ) +
  line(
    `M12 ${height * 0.88}C14 ${height * 0.78} 10 ${height * 0.74} 14 ${height * 0.64}M13 ${height * 0.74}L4 ${height * 0.67}M13 ${height * 0.71}L25 ${height * 0.65}M19 ${height * 0.68}L20 ${height * 0.63}M7 ${height * 0.69}L6 ${height * 0.64}`,
    '#07050C',
    1.6,
  ) +
  path(
    ridge(
      [0.87, 0.9, 0.86, 0.89, 0.87].map((y) => y * height),
      height,
    ),
    '#0A0612',
  ) +
  faint(0.36, pumpkin(83, height * 0.885, 0.6) + pumpkin(16, height * 0.89, 0.5));

/**
 * One seam and one patch at the edge are repeated every 72 degrees, once for each corner of the
 * pentagon in the middle. The patches follow the outline with the same radius of 10, and the
 * outline is drawn last to cover their edges.
 */
const football = (x: number, y: number, size: number) =>
  moved(
    x,
    y,
    circle(0, 0, 10, '#FFFFFF') +
      path('M0 -3.6L3.4 -1.1L2.1 2.9L-2.1 2.9L-3.4 -1.1Z', '#2B3A44') +
      [0, 72, 144, 216, 288]
        .map((angle) =>
          moved(
            0,
            0,
            line('M0 -3.6V-7', '#2B3A44', 0.6) +
              path('M-2.4 -9.6A10 10 0 0 1 2.4 -9.6L1.6 -7L-1.6 -7Z', '#2B3A44'),
            1,
            angle,
          ),
        )
        .join('') +
      `<circle r="10" fill="none" stroke="#2B3A44" stroke-width="0.5"/>`,
    size,
    12,
  );

/**
 * Only the odd stripes are drawn, as the plain sky shows between them. The circle and the path get
 * their white stroke from the group. The lines of the penalty areas start one unit outside the
 * picture, so their ends can't be seen.
 */
const championship: Skin = (height) =>
  sky(height, ['#EAF7EE', '#EAF7EE']) +
  Array.from({ length: 8 }, (_, row) =>
    row % 2 ? box(0, (height * row) / 8, 100, height / 8, '#DDF1E3') : '',
  ).join('') +
  `<g fill="none" stroke="#FFFFFF" stroke-width="1">${circle(50, height / 2, 19, 'none')}<path d="M0 ${height / 2}H100M22 -1V${height * 0.13}H78V-1M22 ${height + 1}V${height * 0.87}H78V${height + 1}"/></g>` +
  linear(['#C3E8D4', '#B2DFC7'], (fill) =>
    path(`M0 ${height}V${height * 0.965}Q50 ${height * 0.94} 100 ${height * 0.965}V${height}Z`, fill),
  ) +
  faint(0.18, football(84, height * 0.88, 0.5));

/**
 * The keys have to equal the last part of a theme's `backgroundImageUrl`, including the extension,
 * because skins are looked up by it. The type doesn't reveal a missing key: the lookup then gives
 * undefined.
 */
export const skins: Readonly<Record<string, Skin>> = {
  'light.jpg': light,
  'dark.jpg': dark,
  'winter.png': winterNight,
  'vanteri.png': vanteri,
  'spring.png': spring,
  'sunny.png': sunny,
  'spooky.png': spooky,
  'euro2024.jpg': championship,
  'oled.jpg': oled,
};
