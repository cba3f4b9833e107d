/*
 * Builds the pictures of the news cards as strings of SVG markup. Small functions draw a lamp or
 * device around its own origin, and card functions put it on a background that is 100 units wide
 * and as high as the caller asks. Parts are joined with `+`, and this order is the order of
 * painting, so a later part covers an earlier one. `newsPictures` maps file names to functions
 * that take only the height, which is why helpers with more settings return such a function.
 */
import {
  blurred,
  box,
  circle,
  clipped,
  ellipse,
  glow,
  line,
  linear,
  moved,
  path,
  radial,
  sky,
} from './drawing.ts';
import { skins } from './skins.ts';

/**
 * Besides colouring the glass of lamps, this list decides how many waves `effects` draws: one for
 * each colour.
 */
const rainbow = ['#FF6B8A', '#B56CF0', '#4EA8FF', '#45DDC0'];
const warmWhite = ['#FFFFFF', '#FFF8E2', '#FFE9B4'];

/**
 * `width` is the horizontal radius, so the shadow is twice as wide: 12 gives an ellipse 24 units
 * wide and about 3 high.
 */
const shadow = (x: number, y: number, width: number) =>
  blurred(1.4, ellipse(x, y, width, width * 0.13, '#000000', 0.28));

/** The screw base of a lamp, with its top at the origin. */
const screwBase = (width: number) =>
  linear(
    ['#8D929B', '#F1F3F6', '#A9AEB8', '#6D727C'],
    (fill) => box(-width / 2, 0, width, width * 0.9, fill, 1),
    [1, 0],
  ) +
  [0.2, 0.42, 0.64]
    .map((part) => line(`M${-width / 2} ${width * part}l${width} ${width * 0.07}`, '#5F646E', 0.5, 0.7))
    .join('') +
  path(
    `M${-width * 0.36} ${width * 0.9}h${width * 0.72}l${-width * 0.2} ${width * 0.16}h${-width * 0.32}Z`,
    '#4A4E57',
  );

/**
 * The gradient runs from left to right, grey to white to grey, which makes a flat outline look
 * round.
 */
const body = (d: string) => linear(['#D9DCE2', '#FFFFFF', '#D3D6DD'], (fill) => path(d, fill), [1, 0]);

/**
 * Has to come after the glass in a lamp, or the glass would cover it.
 */
const shine = (d: string) => line(d, '#FFFFFF', 1.6, 0.75);

/** Draws a pear-shaped lamp. The origin is where the glass meets the body. */
const pearLamp = (light: string[]) =>
  moved(0, 17, screwBase(12)) +
  body('M-16.5 0C-15 9 -8 12 -7.4 17.4H7.4C8 12 15 9 16.5 0Z') +
  linear(light, (fill) => path('M-16.5 0.4C-22 -20 -12 -32 0 -32C12 -32 22 -20 16.5 0.4Z', fill), [1, 1]) +
  shine('M-12.6 -13C-12 -21 -8 -25.4 -3.6 -26.8');

/**
 * Neighbouring parts overlap by 0.4 units, so that no gap shows between them: the body reaches
 * down to 16.4 while the screw base starts at 16, and the glass reaches down to 0.4 while the body
 * starts at 0.
 */
const candleLamp = (light: string[]) =>
  moved(0, 16, screwBase(9)) +
  body('M-10 0C-10 8 -6 11 -5.6 16.4H5.6C6 11 10 8 10 0Z') +
  linear(light, (fill) => path('M-10 0.4C-15 -14 -4 -22 0 -37C4 -22 15 -14 10 0.4Z', fill), [1, 1]) +
  shine('M-7.4 -8C-7 -14 -4 -18 -2.4 -22');

/**
 * Draws only the glass and its filament, so that both a screw base and a table lamp can carry it.
 * The filament is drawn twice with the same path: wide and blurred as its glow, then thin and
 * sharp on top. Both paths have to stay equal. The group's opacity applies to the glass alone and
 * lets the background show through.
 */
const filamentGlobe = () =>
  radial(
    ['#FFE9B0', '#F3B75A', '#C9812F'],
    (fill) =>
      `<g opacity="0.82">${path('M-7 17C-8 9 -24 4 -24 -15A24 24 0 0 1 24 -15C24 4 8 9 7 17Z', fill)}</g>`,
  ) +
  line('M-2 16V2M2 16V2', '#8A5A24', 0.8) +
  blurred(
    0.9,
    line('M-2 3C-16 -8 -10 -28 -5 -26C0 -24 -4 -6 0 -6C4 -6 0 -24 5 -26C10 -28 16 -8 2 3', '#FFF0B8', 1.8),
  ) +
  line('M-2 3C-16 -8 -10 -28 -5 -26C0 -24 -4 -6 0 -6C4 -6 0 -24 5 -26C10 -28 16 -8 2 3', '#FFFBE6', 0.8) +
  shine('M-18.6 -18C-17.6 -26 -13 -31 -7 -33.6');

/**
 * The glass ends at 17, just where the screw base begins.
 */
const globeLamp = () => moved(0, 17, screwBase(12)) + filamentGlobe();

/**
 * The pins start at 22 and the body, painted later, ends at 23, so they seem to be plugged into
 * it. The ribs run closer together towards the bottom, as the body does: the one for x = 10 goes
 * from 13 to 7. The light is 3 units narrower on each side than the ellipse below it, which leaves
 * a rim.
 */
const spotLamp = (light: string[]) =>
  box(-6.4, 22, 2.6, 7, '#9AA0AA', 1) +
  box(3.8, 22, 2.6, 7, '#9AA0AA', 1) +
  body('M-18 -12L-9 14V23H9V14L18 -12Z') +
  [-10, -5, 0, 5, 10].map((x) => line(`M${x * 1.3} -6L${x * 0.7} 13`, '#B9BDC6', 0.5)).join('') +
  ellipse(0, -12, 18.6, 6.4, '#E9EBEF') +
  linear(light, (fill) => ellipse(0, -12, 15.6, 4.9, fill), [1, 0]);

/**
 * The foot is the same ellipse twice, with `edge` 1.2 units lower, so that a thin rim shows below
 * `color`. With the globe scaled to 0.9 and raised by 13, the lamp reaches from about -48 to 48
 * and is centred on its origin.
 */
const tableLamp = (color: string, edge: string) =>
  shadow(0, 45.5, 24) +
  ellipse(0, 44, 18, 3.6, edge) +
  ellipse(0, 42.8, 18, 3.6, color) +
  box(-1.3, 4, 2.6, 39, color) +
  path('M-6 3H6L4.6 11H-4.6Z', color) +
  moved(0, -13, filamentGlobe(), 0.9);

/**
 * The dark band lies along the upper edge: its outer arc has the radius 25 of the case, and its
 * inner arc runs back with 20.8.
 */
const vacuum = () =>
  shadow(0, 25, 27) +
  radial(['#FFFFFF', '#F1F2F5', '#C9CDD6'], (fill) => circle(0, 0, 25, fill)) +
  `<circle r="21.5" fill="none" stroke="#C3C7D0" stroke-width="0.7"/>` +
  path('M-21 -13.5A25 25 0 0 1 21 -13.5L17.4 -11.2A20.8 20.8 0 0 0 -17.4 -11.2Z', '#2F333D') +
  circle(0, -2, 7.4, '#2F333D') +
  circle(0, -2, 5, '#454B59') +
  `<circle cy="-2" r="6.2" fill="none" stroke="#FFE552" stroke-width="0.7"/>` +
  circle(-4.4, 12, 1.9, '#DADDE4') +
  circle(4.4, 12, 1.9, '#DADDE4');

/**
 * The nine slots are 3.6 units apart, from 2 to 30.8, and so end above the lower edge of the case
 * at 38. The light strip is a blurred line under a thin bright one.
 */
const purifier = () =>
  shadow(0, 38, 21) +
  linear(['#D5D8DF', '#FFFFFF', '#FFFFFF', '#CED2DA'], (fill) => box(-19, -34, 38, 72, fill, 8), [1, 0]) +
  Array.from({ length: 9 }, (_, row) => line(`M-13 ${2 + row * 3.6}H13`, '#C4C8D1', 1)).join('') +
  ellipse(0, -31, 16.4, 3.6, '#3A3F4A') +
  blurred(0.8, line('M-19 -17H19', '#45DDC0', 2)) +
  line('M-18.6 -17H18.6', '#B8FFF0', 0.9) +
  circle(0, -8, 3, '#3A3F4A');

/** A phone that shows the given picture behind some tiles. */
const phone = (screen: string, tile: string) =>
  shadow(0, 49, 24) +
  box(-25, -48, 50, 96, '#17181D', 6.5) +
  clipped(
    box(-23, -46, 46, 92, '#000', 5),
    moved(-23, -46, screen, 0.46) +
      `<g opacity="0.9">${[0, 1, 2, 3].map((index) => box(-20 + (index % 2) * 21, -14 + Math.floor(index / 2) * 21, 19, 19, tile, 3)).join('')}</g>` +
      [0, 1, 2, 3]
        .map((index) =>
          circle(
            -15 + (index % 2) * 21,
            -8.6 + Math.floor(index / 2) * 21,
            2.6,
            index === 0 ? '#FFE552' : '#9AA0AA',
          ),
        )
        .join(''),
  );

/**
 * The skin is drawn 200 units high because `phone` scales it by 0.46: 100 by 200 becomes 46 by 92,
 * which fills the screen exactly. The skin is looked up when the card is drawn, so a wrong name
 * fails only then.
 */
const skinCard = (skin: string, backdrop: string[], tile: string) => (height: number) =>
  sky(height, backdrop) +
  glow(50, height * 0.45, 56, '#FFFFFF', 0.25) +
  moved(50, height * 0.5, phone(skins[skin]!(200), tile), 1.08);

/**
 * The glows keep their radius at every height, since the width stays 100. Only their places move
 * with the height.
 */
const colorLight = (height: number) =>
  sky(height, ['#1D1838', '#33235A']) +
  glow(18, height * 0.3, 52, '#FF5C8A', 0.6) +
  glow(86, height * 0.34, 54, '#3E9BFF', 0.6) +
  glow(52, height * 0.86, 54, '#3CD8B8', 0.4);

const whiteLight = (height: number) =>
  sky(height, ['#E6CDA6', '#CFAE80']) + glow(50, height * 0.42, 60, '#FFF3D0', 0.85);

const evening = (height: number) =>
  sky(height, ['#3B2A26', '#5F4334']) + glow(50, height * 0.38, 60, '#FFC56B', 0.75);

/**
 * The shadow is scaled together with the lamp and so stays just below it. For the pear lamp, the
 * base ends at about 29.7 and the shadow lies at 33. A lamp that reaches further down would need
 * another shadow.
 */
const colorCard = (lamp: (light: string[]) => string, scale: number) => (height: number) =>
  colorLight(height) + moved(50, height * 0.54, shadow(0, 33, 12) + lamp(rainbow), scale);
const whiteCard = (lamp: (light: string[]) => string, scale: number) => (height: number) =>
  whiteLight(height) + moved(50, height * 0.54, shadow(0, 33, 12) + lamp(warmWhite), scale);

/**
 * Layers the same curve four times: a wide blurred glow, a white band, a narrower coloured band
 * and a row of dots. The dots are dashes of 0.01 units, which only the caps of the line make
 * visible. `replace` changes just the first `/>`, so it relies on `line` returning a single
 * element.
 */
const strip = (height: number) => {
  // Both ends lie outside the picture, at -6 and 106, so the strip seems to go on. The control
  // points around the middle point mirror each other, (112, 0.36) and (-12, 0.58) around (50,
  // 0.47), which keeps the curve free of a kink.
  const d = `M-6 ${height * 0.24}C60 ${height * 0.08} 112 ${height * 0.36} 50 ${height * 0.47}C-12 ${height * 0.58} 34 ${height * 0.86} 106 ${height * 0.72}`;
  const colors = [...rainbow, '#FFE552'];
  return (
    sky(height, ['#15131F', '#262038']) +
    linear(colors, (fill) => blurred(7, line(d, fill, 15, 0.75)), [1, 1]) +
    line(d, '#F7F7FA', 7) +
    linear(colors, (fill) => line(d, fill, 5), [1, 1]) +
    line(d, '#FFFFFF', 1.7).replace('/>', ' stroke-dasharray="0.01 4"/>')
  );
};

const effects = (height: number) => {
  // Each wave lies 26 units below the one before and is filled down to 200, the bottom of the
  // screen. They have to be painted from top to bottom, so that each one leaves a band of the
  // previous one visible.
  const wave = (row: number, color: string) =>
    path(
      `M0 ${60 + row * 26}C24 ${38 + row * 26} 40 ${84 + row * 26} 64 ${58 + row * 26}S92 ${50 + row * 26} 100 ${64 + row * 26}V200H0Z`,
      color,
      0.85,
    );
  const screen = sky(200, ['#1B1534', '#2B2052']) + rainbow.map((color, row) => wave(row, color)).join('');
  // The case and screen have the same measures as in `phone`, which isn't used here because it
  // would add tiles. Change them together. The triangle is placed by its centre of gravity, so it
  // looks centred in the circle.
  return (
    colorLight(height) +
    moved(
      50,
      height * 0.5,
      shadow(0, 49, 24) +
        box(-25, -48, 50, 96, '#17181D', 6.5) +
        clipped(box(-23, -46, 46, 92, '#000', 5), moved(-23, -46, screen, 0.46)) +
        circle(0, 34, 6, '#FFFFFF') +
        path('M-1.8 31L3.2 34L-1.8 37Z', '#2B2052'),
      1.08,
    )
  );
};

/** The pictures of the news cards, in portrait format. */
export const newsPictures: Readonly<Record<string, (height: number) => string>> = {
  'news_air_puvra.png': (height) =>
    sky(height, ['#DDF3F1', '#F5FBF6']) +
    glow(50, height * 0.4, 60, '#FFFFFF', 0.9) +
    moved(50, height * 0.52, purifier(), 1.05),
  'news_bandix.png': strip,
  'news_table_lamp_white.png': (height) =>
    evening(height) + moved(50, height * 0.5, tableLamp('#F4F4F6', '#C9CBD2')),
  'news_spooky.png': skinCard('spooky.png', ['#E58A35', '#8C3D6B'], '#272727'),
  'news_sunny.png': skinCard('sunny.png', ['#FFE08A', '#FFB36B'], '#FFFFFF'),
  'news_spring.png': skinCard('spring.png', ['#CDEBAE', '#8FC98B'], '#F0FEE5'),
  'news_effects.png': effects,
  'news_winter.png': skinCard('winter.png', ['#CFE3F4', '#7CA6D4'], '#00579E'),
  'news_puvra_set.png': (height) =>
    sky(height, ['#E8ECF4', '#D3DAE8']) +
    ['#FF6B8A', '#B56CF0', '#4EA8FF']
      .map(
        (color, index) =>
          glow(22 + index * 28, height * 0.24, 22, color, 0.5) +
          moved(22 + index * 28, height * 0.27, pearLamp(['#FFFFFF', color]), 0.62),
      )
      .join('') +
    moved(50, height * 0.68, vacuum(), 1.22),
  'news_table_lamp_black.png': (height) =>
    evening(height) + moved(50, height * 0.5, tableLamp('#22232A', '#101116')),
  'news_e27_color.png': colorCard(pearLamp, 1.25),
  'news_e27_white.png': whiteCard(pearLamp, 1.25),
  'news_e14_color.png': colorCard(candleLamp, 1.3),
  'news_e14_white.png': whiteCard(candleLamp, 1.3),
  'news_g95_vintage.png': (height) =>
    evening(height) + moved(50, height * 0.54, shadow(0, 33, 12) + globeLamp(), 1.2),
  'news_gu10_color.png': colorCard(spotLamp, 1.4),
  'news_gu10_white.png': whiteCard(spotLamp, 1.4),
};

/** The product picture of a colour lamp, with a transparent background. */
export const colorLamp = (height: number): string => moved(50, height * 0.54, pearLamp(rainbow), 1.35);
