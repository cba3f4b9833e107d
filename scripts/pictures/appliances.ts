/*
 * Builds the SVG content of the appliance pictures as strings and collects them by name.
 * Gradients, clip paths and filters are defined inside each picture and used through their ids, so
 * a picture has to include every definition that its shapes refer to. Later shapes cover earlier
 * ones, which makes the order of the markup the order of the layers. `purifier` is the shared
 * core: the tower pictures wrap its result in a transform and add a shadow or light. Everything in
 * the table is computed once, when the module loads.
 */
import { partnerLogo } from '../../src/icons/partnerLogo.ts';
import { across, around, blur, type Drawing, down, shadow } from './svg.ts';

/**
 * Shades a light case from left to right. `purifier`, `fountain` and `filter` each put it into
 * their own definitions, because `url(#shell)` finds nothing otherwise.
 */
const SHELL = across(
  'shell',
  [0, '#aeb5c0'],
  [0.14, '#eef0f3'],
  [0.36, '#ffffff'],
  [0.7, '#e3e7ec'],
  [1, '#98a0ad'],
);
/** Darkens the sides of the purifier's case, including the pattern that is printed on it. */
const ROUND = across(
  'round',
  [0, '#1c2333', 0.42],
  [0.16, '#1c2333', 0.05],
  [0.36, '#ffffff', 0.28],
  [0.7, '#1c2333', 0.04],
  [1, '#1c2333', 0.5],
);

/**
 * The leaf is drawn with its stem at 0,0 and its tip at 0,-70. It is rotated there first and then
 * moved, so x and y are the position of the stem. For example, 40, 96, -24 tilts it to the left
 * and puts the tip near 12, 32.
 */
const leaf = (x: number, y: number, turn: number, color: string) =>
  `<g transform="translate(${x} ${y}) rotate(${turn})"><path d="M0 0c-20-18-18-50 0-70 18 20 20 52 0 70z" fill="${color}"/><path d="M0 0v-54" stroke="#fff" stroke-opacity=".55" stroke-width="2.5"/></g>`;
/**
 * Here 0,0 lies between the pad and the toes, so a paw turns around its middle, unlike a leaf,
 * which turns around its stem. The toes are mirrored pairs at 8 and 21 units from the axis.
 */
const paw = (x: number, y: number, turn: number, color: string) =>
  `<g transform="translate(${x} ${y}) rotate(${turn})" fill="${color}"><path d="M0-4c9 0 20 12 20 22S8 26 0 26s-20 2-20-8S-9-4 0-4z"/><ellipse cx="-21" cy="-8" rx="6" ry="9" transform="rotate(-24 -21 -8)"/><ellipse cx="-8" cy="-20" rx="6.5" ry="10"/><ellipse cx="8" cy="-20" rx="6.5" ry="10"/><ellipse cx="21" cy="-8" rx="6" ry="9" transform="rotate(24 21 -8)"/></g>`;

/** The patterns that can be printed on a case. Each one is 300 units wide and 380 high. */
export const PRINTS = {
  wave: `<path d="M0 0h300v380H0z" fill="#e7f3fb"/>${[0, 1, 2, 3, 4, 5, 6, 7]
    .map((row) => {
      const color = ['#9fd3ef', '#6fbbe4', '#3f9fd6', '#2a84c0'][row % 4];
      const y = 40 + row * 48;
      return `<path d="M-20 ${y}q42 -40 85 0t85 0 85 0 85 0V${y + 26}q-42 -40 -85 0t-85 0 -85 0 -85 0z" fill="${color}" opacity=".85"/>`;
    })
    .join('')}`,
  leaf: `<path d="M0 0h300v380H0z" fill="#eef5e6"/>${[
    [40, 96, -24],
    [118, 78, 18],
    [206, 104, -12],
    [276, 80, 30],
    [74, 186, 34],
    [160, 176, -30],
    [246, 200, 16],
    [26, 274, -8],
    [112, 280, 26],
    [200, 286, -20],
    [284, 300, -34],
    [66, 374, 14],
    [154, 378, -16],
    [240, 382, 28],
  ]
    .map(([x, y, turn], index) =>
      leaf(x!, y!, turn!, ['#5e9e57', '#8cbf6a', '#3f7f52', '#b0d07c'][index % 4]!),
    )
    .join('')}`,
  pet: `<path d="M0 0h300v380H0z" fill="#fdf1e4"/>${[
    [50, 60, -14],
    [148, 40, 10],
    [244, 72, 22],
    [96, 142, 18],
    [200, 150, -18],
    [40, 216, 8],
    [140, 232, -12],
    [252, 232, 14],
    [90, 312, -22],
    [196, 318, 16],
    [278, 340, -8],
  ]
    .map(([x, y, turn], index) => paw(x!, y!, turn!, ['#e59a5b', '#c97a4a', '#f0b98a'][index % 3]!))
    .join('')}`,
} as const;
/**
 * Follows the keys of `PRINTS`, so a new pattern is accepted by `purifier` and `tower` at once. It
 * still needs its own entry in `appliances` to become a picture.
 */
export type Skin = keyof typeof PRINTS;

/**
 * The case without a print shows this grid of 17 rows with 21 holes each. It is built once and
 * reused by each purifier that has no skin.
 */
const holes = (() => {
  const dots: string[] = [];
  for (let row = 0; row < 17; row++) {
    // Odd rows are shifted by half a column, so the holes of neighbouring rows are staggered. The
    // angle starts at -1.45 and stays below 1.45. That is less than a quarter turn (1.57), so the
    // cosine used for the width remains positive.
    for (let column = 0; column < 21; column++) {
      // The case is round, so the holes are closer together at its sides.
      const angle = ((column + (row % 2) / 2) / 21 - 0.5) * 2.9;
      // Projects a point on a cylinder of radius 146 onto the picture. The first hole of an even
      // row has the angle -1.45 and lands at x = 5.1, just inside the left edge of the case.
      const x = 150 + 146 * Math.sin(angle);
      // Holes get narrower as the surface turns away. In the middle the width is 6.3, which gives
      // rx = 3.9 and an almost round hole; at the angle -1.45 it is about 1.46, which gives rx =
      // 0.9. The added 0.8 keeps the outermost holes from shrinking to nothing.
      const width = 5.5 * Math.cos(angle) + 0.8;
      dots.push(
        `<ellipse cx="${x.toFixed(1)}" cy="${150 + row * 13}" rx="${(width / 1.6).toFixed(1)}" ry="3.8"/>`,
      );
    }
  }
  return `<g fill="#39414f" opacity=".62">${dots.join('')}</g>`;
})();

/** Draws the air purifier, 300 units wide and 484 high. */
export function purifier(skin?: Skin, ring = '#39d98a'): string {
  // The outline of the case: 44 units for the upper curve, 396 for the straight sides and 44 for
  // the lower curve make 484. It is used three times, as clip path, as the light base and as the
  // shading on top, so these always match.
  const body = 'M0 44c0-26 67-44 150-44s150 18 150 44v396c0 26-67 44-150 44S0 466 0 440z';
  // The print starts at y = 112 and is 380 high, so it would end at 492; the clip path cuts off
  // what exceeds the case. The `round` shading comes last inside the clipped group, because it has
  // to darken the print, the ring and the base as well. The lid follows outside the group. A
  // picture that wraps this needs other ids for its own definitions than `shell`, `round`,
  // `ring-glow`, `body` and `vent`.
  return `<defs>${SHELL}${ROUND}${blur('ring-glow', 9)}<clipPath id="body"><path d="${body}"/></clipPath>
      ${around('vent', 0.5, 0.4, 0.6, [0, '#3b4352'], [1, '#131722'])}</defs>
    <path d="${body}" fill="url(#shell)"/>
    <g clip-path="url(#body)">${skin ? `<g transform="translate(0 112)">${PRINTS[skin]}</g>` : holes}
      <path d="M0 96q150 44 300 0v16q-150 44 -300 0z" fill="${ring}" filter="url(#ring-glow)"/>
      <path d="M0 98q150 44 300 0v11q-150 44 -300 0z" fill="${ring}"/><path d="M0 99q150 44 300 0v4q-150 44 -300 0z" fill="#fff" opacity=".65"/>
      <path d="M0 452q150 44 300 0v60H0z" fill="#2b313d" opacity=".85"/>
      <path d="${body}" fill="url(#round)"/></g>
    <ellipse cx="150" cy="44" rx="150" ry="44" fill="#f7f8fa" stroke="#a9b0bc" stroke-width="2"/>
    <ellipse cx="150" cy="45" rx="118" ry="32" fill="url(#vent)"/>
    ${Array.from({ length: 19 }, (_, index) => {
      const angle = (index / 19) * Math.PI * 2;
      return `<path d="M150 45L${(150 + 114 * Math.cos(angle)).toFixed(1)} ${(45 + 30 * Math.sin(angle)).toFixed(1)}" stroke="#8791a1" stroke-width="3"/>`;
    }).join('')}
    <ellipse cx="150" cy="43" rx="52" ry="14" fill="#f4f5f8"/><ellipse cx="150" cy="42" rx="46" ry="11" fill="#1c212c"/>
    <path d="M140 42h20M150 38v8" stroke="${ring}" stroke-width="3" stroke-linecap="round"/>`;
}

/**
 * Scaling makes the purifier 324 wide, which leaves 38 units on both sides of 400. Its lower end
 * is at 60 + 484 * 1.06 = 573, right at the centre of the shadow, so the two have to be moved
 * together. Without a skin it shows the holes.
 */
const tower = (skin?: Skin): Drawing => ({
  shownWidth: 120,
  width: 400,
  height: 606,
  content: `${shadow(200, 572, 330)}<g transform="translate(38 60) scale(1.08 1.06)">${purifier(skin)}</g>`,
});

/** The purifier when it is used as a lamp. */
const towerAsLight: Drawing = {
  shownWidth: 120,
  width: 480,
  height: 600,
  content: `<defs>${around('room', 0.5, 0.5, 0.5, [0, '#ffd27a', 0.95], [0.5, '#ffb347', 0.35], [1, '#ffb347', 0])}</defs>
    <path d="M0 0h480v520H0z" fill="url(#room)"/>${shadow(240, 566, 320)}<g transform="translate(90 70)">${purifier(undefined, '#ffb52e')}</g>`,
};

/**
 * The side brush comes before the body, so the body hides the inner part of its hub and only the
 * bristles and the outer part stick out. The dark, blurred circle has the same radius as the body
 * but sits 18 units lower, so it shows mainly below it.
 */
const vacuum: Drawing = {
  shownWidth: 120,
  width: 600,
  height: 600,
  content: `<defs>${around('lid', 0.36, 0.3, 0.85, [0, '#ffffff'], [0.45, '#f1f3f6'], [0.85, '#c8ced8'], [1, '#a6aebb'])}
    ${around('dome', 0.38, 0.32, 0.8, [0, '#4b5362'], [0.6, '#20252f'], [1, '#0e1118'])}${down('bumper', [0, '#7c8798'], [1, '#3a4250'])}${blur('drop', 14)}${blur('led', 6)}</defs>
    <circle cx="300" cy="318" r="262" fill="#0d1020" opacity=".4" filter="url(#drop)"/>
    <g stroke="#7c8798" stroke-width="9" stroke-linecap="round"><path d="M92 128L44 84M92 128L30 132M92 128L100 66"/></g><circle cx="92" cy="128" r="16" fill="#f2b632"/>
    <circle cx="300" cy="300" r="262" fill="url(#bumper)" stroke="#aeb6c3" stroke-width="4"/><circle cx="300" cy="300" r="246" fill="url(#lid)"/>
    <path d="M84 208A234 234 0 0 1 516 208" fill="none" stroke="#8a94a4" stroke-opacity=".55" stroke-width="4"/>
    <path d="M112 404h376" stroke="#9aa3b1" stroke-opacity=".6" stroke-width="4"/>
    <circle cx="300" cy="250" r="76" fill="#0d1020" opacity=".25" filter="url(#drop)"/><circle cx="300" cy="242" r="74" fill="url(#dome)"/><path d="M246 214a62 62 0 0 1 54-34" fill="none" stroke="#fff" stroke-opacity=".6" stroke-width="7" stroke-linecap="round"/>
    <g fill="#f7f8fa" stroke="#aab2bf" stroke-width="3"><circle cx="252" cy="452" r="27"/><circle cx="348" cy="452" r="27"/></g>
    <g fill="none" stroke="#4a5261" stroke-width="5" stroke-linecap="round" stroke-linejoin="round"><path d="M241 453l11-10 11 10v10h-22z"/><circle cx="348" cy="452" r="10"/></g>
    <path d="M270 512h60" stroke="#35c9f0" stroke-width="8" stroke-linecap="round" filter="url(#led)"/><path d="M272 512h56" stroke="#c9f4ff" stroke-width="5" stroke-linecap="round"/>`,
};

/** The pet fountain. */
const fountain: Drawing = {
  shownWidth: 120,
  width: 318,
  height: 600,
  content: `<defs>${SHELL}${around('water', 0.5, 0.3, 0.7, [0, '#e9fbff'], [0.5, '#9fdcf5'], [1, '#4ba9da'])}${blur('mist', 5)}</defs>${shadow(159, 566, 280)}
    <path d="M14 330h290l-26 206a30 30 0 0 1-30 26H70a30 30 0 0 1-30-26z" fill="url(#shell)"/>
    <path d="M24 410h270l-4 30H28z" fill="#6fc3e8" opacity=".55"/>
    <ellipse cx="159" cy="330" rx="147" ry="46" fill="#fbfcfd" stroke="#a9b0bc" stroke-width="2"/><ellipse cx="159" cy="332" rx="128" ry="36" fill="url(#water)"/>
    <path d="M140 330V226h38v104q-19 10-38 0z" fill="url(#shell)"/><path d="M159 222c-8-40-70-36-78 14-6 34-8 60-8 92M159 222c8-40 70-36 78 14 6 34 8 60 8 92M159 220v-26" fill="none" stroke="#8fd3f2" stroke-width="15" stroke-linecap="round" opacity=".9"/>
    <path d="M152 214c-12-26-54-22-62 16-5 30-8 58-8 90M166 214c12-26 54-22 62 16 5 30 8 58 8 90" fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity=".9"/>
    <g fill="#fff" opacity=".8" filter="url(#mist)"><ellipse cx="74" cy="332" rx="22" ry="8"/><ellipse cx="245" cy="332" rx="22" ry="8"/></g>
    <path d="M140 500h38" stroke="#35c9f0" stroke-width="7" stroke-linecap="round"/>`,
};

/** The purifier's filter. */
const filter: Drawing = {
  shownWidth: 240,
  width: 480,
  height: 480,
  content: `<defs>${SHELL}${ROUND}${around('hole', 0.5, 0.3, 0.7, [0, '#596273'], [1, '#1a1f2a'])}<clipPath id="drum"><path d="M80 110h320v260q-160 66-320 0z"/></clipPath></defs>${shadow(240, 424, 350)}
    <g clip-path="url(#drum)"><path d="M80 90h320v340H80z" fill="#f6f7f5"/>${Array.from(
      { length: 33 },
      (_, index) => {
        const angle = (index / 32 - 0.5) * Math.PI;
        const x = 240 + 160 * Math.sin(angle);
        return `<path d="M${x.toFixed(1)} 90V430" stroke="#a9b3a8" stroke-width="${(5 * Math.cos(angle) + 1).toFixed(1)}" opacity=".75"/>`;
      },
    ).join('')}<path d="M80 90h320v340H80z" fill="url(#round)"/></g>
    <path d="M72 348q168 72 336 0v34q-168 72-336 0z" fill="#3f7f52"/><path d="M72 348q168 72 336 0v34q-168 72-336 0z" fill="url(#round)"/>
    <path d="M72 100v34q168 72 336 0v-34z" fill="#3f7f52"/><path d="M72 100v34q168 72 336 0v-34z" fill="url(#round)"/>
    <ellipse cx="240" cy="100" rx="168" ry="56" fill="#4f9465" stroke="#2f6a45" stroke-width="2"/><ellipse cx="240" cy="101" rx="104" ry="32" fill="url(#hole)"/>
    <path d="M202 66q38-9 76 0" fill="none" stroke="#fff" stroke-opacity=".7" stroke-width="5" stroke-linecap="round"/>`,
};

/** Draws the silhouette for the glow behind the partner's logo. The screens add the colour and the blur. */
function logo(width: number, height: number): Drawing {
  // The smaller ratio wins, so the logo keeps its proportions and fits in both directions, with at
  // least 4 units free on each side. At 80 by 130, it gets at most 72 by 122.
  const scale = Math.min((width - 8) / partnerLogo.width, (height - 8) / partnerLogo.height);
  // Centres the scaled logo; the direction that didn't limit the scale gets the larger margins.
  const [x, y] = [(width - partnerLogo.width * scale) / 2, (height - partnerLogo.height * scale) / 2];
  return {
    shownWidth: width / 3, // more pixels would make no difference to a blurred glow
    width,
    height,
    content: `<g transform="translate(${x} ${y}) scale(${scale})">${partnerLogo.blades.map((d) => `<path d="${d}"/>`).join('')}</g>`,
  };
}

/**
 * Just a black tick on a transparent ground. It is the only picture here without `shownWidth`.
 */
const check: Drawing = {
  width: 24,
  height: 24,
  content:
    '<path d="M5 12.5l4.5 4.5L19 7.5" fill="none" stroke="#000" stroke-width="2.5" stroke-linecap="round" stroke-linejoin="round"/>',
};

/**
 * The keys are the names of the pictures. The logo appears in two sizes because its margin is
 * fixed and doesn't grow with the picture.
 */
export const appliances: Record<string, Drawing> = {
  zr2_detail: vacuum,
  pq3_detail: tower(),
  pq3_detail_light: towerAsLight,
  pq3_detail_wave: tower('wave'),
  pq3_detail_leaf: tower('leaf'),
  pq3_detail_pet: tower('pet'),
  drinu_detail: fountain,
  pq3_filter: filter,
  vanteri_logo: logo(80, 130),
  vanteri_logo_detail: logo(220, 340),
  util_check: check,
};
