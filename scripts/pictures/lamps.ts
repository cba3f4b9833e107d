/*
 * Builds the pictures of the lamps as SVG strings. The bulbs share one canvas and are stacked from
 * the same parts: shadow, base, plastic collar, glass and a highlight, where later parts hide the
 * joints of earlier ones. The LED strip has its own canvas and computes the positions of its
 * lights. Definitions are found by id within a picture, so each helper relies on its caller to
 * supply the filters and gradients that it doesn't define itself.
 */
import { across, around, blur, type Drawing, shadow } from './svg.ts';

/**
 * The bulbs are centred on x = 159, half of this width. That number is written out in their paths,
 * so changing the width alone would move them off centre.
 */
const WIDTH = 318;
const HEIGHT = 600;

const METAL = across(
  'metal',
  [0, '#7f858e'],
  [0.18, '#e9ecf0'],
  [0.36, '#ffffff'],
  [0.6, '#a9afb8'],
  [0.85, '#dde1e6'],
  [1, '#6d737c'],
);
const PLASTIC = across(
  'plastic',
  [0, '#b9bfc9'],
  [0.16, '#f4f6f8'],
  [0.4, '#ffffff'],
  [0.72, '#dfe3e9'],
  [1, '#a2a9b4'],
);

/** Draws a screw base that begins at `top`. Its threads are slightly slanted, as on a real one. */
function screw(x: number, top: number, width: number): string {
  // Four threads, 17 units apart. With `top` at 470, they begin at 478, 495, 512 and 529.
  const threads = [0, 1, 2, 3].map((turn) => {
    const y = top + 8 + turn * 17;
    return `<path d="M${x - width / 2} ${y + 5}q${width / 2} 7 ${width} -3v9q${-width / 2} 10 ${-width} 3z" fill="url(#metal)"/>
    <path d="M${x - width / 2} ${y + 14}q${width / 2} 8 ${width} -3" fill="none" stroke="#5c626b" stroke-width="2" opacity=".55"/>`;
  });
  // The core is 84 high but the tip starts after 80, so they overlap by 4 units and no gap can
  // show.
  const end = top + 80;
  // The core is 3 units narrower on each side, so the threads stick out. The tip narrows by a
  // fifth of the width on both sides: at 92, its upper edge of 84 loses 18.4 twice and leaves 47.2
  // at the bottom.
  return `<rect x="${x - width / 2 + 3}" y="${top}" width="${width - 6}" height="84" fill="url(#metal)"/>${threads.join('')}
  <path d="M${x - width / 2 + 4} ${end}h${width - 8}l${-width / 5} 16h${-width * 0.6 + 8}z" fill="#2a2e36"/>
  <rect x="${x - 11}" y="${end + 13}" width="22" height="9" rx="4" fill="url(#metal)"/>`;
}

/** Draws frosted glass with light behind it. */
function glass(d: string, isColorful: boolean): string {
  // SVG applies the filter before the clip path of the same element, so the colours blur into each
  // other but end sharply at the glass. The warm light only reaches down to y = 400, which is
  // enough for the glass shapes below.
  const lights = isColorful
    ? `<g clip-path="url(#glass)" filter="url(#soft)">
        <circle cx="70" cy="150" r="105" fill="#ff5fa2" opacity=".75"/><circle cx="255" cy="130" r="105" fill="#4bb4ff" opacity=".8"/>
        <circle cx="160" cy="300" r="105" fill="#ffd84d" opacity=".85"/><circle cx="215" cy="235" r="70" fill="#6ee7a8" opacity=".6"/>
      </g>`
    : '<path d="M0 0h318v400H0z" clip-path="url(#glass)" fill="url(#warm)"/>';
  return `<defs><clipPath id="glass"><path d="${d}"/></clipPath>${blur('soft', 34)}${blur('shine', 7)}
    ${around('warm', 0.5, 0.55, 0.55, [0, '#fff3cf'], [0.6, '#ffe2a0', 0.85], [1, '#f3d9a6', 0])}
    ${around('frost', 0.42, 0.36, 0.7, [0, '#ffffff', 0.95], [0.45, '#ffffff', 0.5], [0.8, '#eef1f5', 0.25], [1, '#9aa3b0', 0.6])}
    </defs>
    <path d="${d}" fill="#f6f7f9"/>${lights}<path d="${d}" fill="url(#frost)"/>
    <path d="${d}" fill="none" stroke="#8d96a5" stroke-opacity=".35" stroke-width="2"/>`;
}

/**
 * Needs a filter called `shine` in the same picture. `glass` defines it; `g95` doesn't use `glass`
 * and therefore defines it itself.
 */
const shine = (d: string) =>
  `<path d="${d}" fill="none" stroke="#fff" stroke-width="14" stroke-linecap="round" opacity=".9" filter="url(#shine)"/>`;
const picture = (content: string): Drawing => ({
  shownWidth: 120,
  width: WIDTH,
  height: HEIGHT,
  content: `<defs>${METAL}${PLASTIC}</defs>${content}`,
});

/**
 * The collar ends at 476 and covers the top of the screw at 470; the glass reaches below 330 and
 * covers the top of the collar. `isColorful` changes only the light in the glass.
 */
const e27 = (isColorful: boolean) =>
  picture(`${shadow(159, 580, 150)}${screw(159, 470, 92)}
    <path d="M76 330h166c-4 58-26 94-30 146q-53 12-106 0c-4-52-26-88-30-146z" fill="url(#plastic)"/>
    <path d="M106 470q53 12 106 0" fill="none" stroke="#8d96a5" stroke-opacity=".6" stroke-width="3"/>
    ${glass('M159 22c86 0 143 62 143 143 0 72-44 112-60 167q-83 20-166 0C60 277 16 237 16 165 16 84 73 22 159 22z', isColorful)}
    ${shine('M52 170c2-48 28-84 66-98')}`);

const e14 = (isColorful: boolean) =>
  picture(`${shadow(159, 580, 110)}${screw(159, 476, 66)}
    <path d="M92 366h134c0 48-26 74-32 116q-35 8-70 0c-6-42-32-68-32-116z" fill="url(#plastic)"/>
    ${glass('M159 18c34 50 92 120 92 226 0 54-12 92-25 126q-67 16-134 0c-13-34-25-72-25-126C67 138 125 68 159 18z', isColorful)}
    ${shine('M96 262c0-56 18-98 38-134')}`);

/**
 * The ribs lean towards the middle: the first runs from x = 52 to 106, the fourth is straight at
 * 160, and the last runs from 268 to 214. The rim follows the glass, because it has to cover its
 * lower edge.
 */
const gu10 = (isColorful: boolean) =>
  picture(`${shadow(159, 580, 110)}
    <g fill="url(#metal)"><rect x="112" y="520" width="24" height="46" rx="4"/><rect x="104" y="556" width="40" height="16" rx="7"/><rect x="182" y="520" width="24" height="46" rx="4"/><rect x="174" y="556" width="40" height="16" rx="7"/></g>
    <path d="M92 440h134v76a12 12 0 0 1-12 12H104a12 12 0 0 1-12-12z" fill="url(#plastic)"/>
    <path d="M14 196h290c0 122-62 180-78 254H92C76 376 14 318 14 196z" fill="url(#plastic)"/>
    ${[0, 1, 2, 3, 4, 5, 6].map((rib) => `<path d="M${52 + rib * 36} 226q${(3 - rib) * -3} 130 ${(3 - rib) * 18} 206" fill="none" stroke="#8d96a5" stroke-opacity=".4" stroke-width="5" stroke-linecap="round"/>`).join('')}
    ${glass('M14 186c0-42 65-76 145-76s145 34 145 76-65 66-145 66S14 228 14 186z', isColorful)}
    <path d="M14 186c0 42 65 66 145 66s145-24 145-66v14c0 42-65 68-145 68S14 242 14 200z" fill="url(#plastic)"/>
    ${shine('M62 172c14-20 42-32 74-36')}`);

/**
 * The glass is translucent amber, and the filament is painted over it twice, first wide and
 * blurred as a glow, then thin and pale.
 */
const g95 = picture(`${shadow(159, 580, 140)}${screw(159, 470, 92)}
  <defs>${around('amber', 0.5, 0.5, 0.55, [0, '#ffd78a', 0.95], [0.55, '#f3a94a', 0.55], [0.9, '#c77a24', 0.5], [1, '#8e5313', 0.75])}${blur('glow', 16)}${blur('shine', 7)}</defs>
  <path d="M106 400h106v76q-53 12-106 0z" fill="url(#metal)"/>
  <path d="M106 408c0-34-4-58-22-78a148 148 0 1 1 150 0c-18 20-22 44-22 78q-53 14-106 0z" fill="url(#amber)" stroke="#a5641c" stroke-opacity=".5" stroke-width="2"/>
  <g fill="none" stroke-linecap="round"><path d="M142 400V300M176 400V300M142 300l-38-150M176 300l38-150" stroke="#6c4a1d" stroke-width="4"/>
    <path d="M104 150l16 96 14-104 16 104 18-104 16 104 14-104 16 8" stroke="#ffb03a" stroke-width="22" opacity=".7" filter="url(#glow)"/>
    <path d="M104 150l16 96 14-104 16 104 18-104 16 104 14-104 16 8" stroke="#fff2cc" stroke-width="5"/></g>
  ${shine('M44 204c2-48 28-88 70-108')}`);

const LEDS = ['#ff4f8b', '#ff9440', '#ffd93d', '#63d471', '#35c3e8', '#5b7bff', '#b86bff'];

/**
 * Relies on the filter `halo`, which `strip` defines.
 */
const led = (x: number, y: number, color: string) =>
  `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)})"><circle r="12" fill="${color}" opacity=".55" filter="url(#halo)"/><rect x="-5" y="-4" width="10" height="8" rx="2" fill="#fff"/><rect x="-3" y="-2.5" width="6" height="5" rx="1" fill="${color}"/></g>`;

/** Draws a white strip with a shaded lower edge. Its border makes it visible on a white card. */
const tape = (d: string) =>
  `<g fill="none"><path d="${d}" stroke="#8e99aa" stroke-width="30" transform="translate(0 5)"/><path d="${d}" stroke="#b4bdca" stroke-width="30"/><path d="${d}" stroke="#fbfcfd" stroke-width="24"/></g>`;

/** Draws a coiled LED strip, seen at an angle from above. Its end comes out from under the coil. */
function strip(): Drawing {
  const [x, y] = [250, 180];
  const turns = [0, 1, 2, 3].map((turn) => {
    // Each turn is smaller than the last and has fewer LEDs, so their spacing stays similar: from
    // 214 by 104 with 26 LEDs to 112 by 53 with 14.
    const [rx, ry, count] = [214 - turn * 34, 104 - turn * 17, 26 - turn * 4];
    const leds = Array.from({ length: count }, (_, index) => {
      const angle = (index / count) * 2 * Math.PI + turn;
      return led(x + rx * Math.cos(angle), y + ry * Math.sin(angle), LEDS[(index + turn) % LEDS.length]!);
    });
    // Two half arcs, because a single arc that ends where it starts draws nothing.
    return `${tape(`M${x - rx} ${y}a${rx} ${ry} 0 1 0 ${2 * rx} 0a${rx} ${ry} 0 1 0 ${-2 * rx} 0z`)}${leds.join('')}`;
  });
  // Control points of a cubic curve. It starts at the front of the outermost turn, 180 + 104 =
  // 284, so it has to follow changes to that turn.
  const end = [
    [x, 284],
    [390, 288],
    [470, 334],
    [610, 312],
  ] as const;
  // Evaluates the same curve for one axis, so that the LEDs sit on the tape. A share of 0.5 gives
  // 430, 307.75.
  const onEnd = (share: number, axis: 0 | 1) =>
    [1, 3, 3, 1].reduce(
      (sum, weight, index) => sum + weight * share ** index * (1 - share) ** (3 - index) * end[index]![axis],
      0,
    );
  const endLeds = [0.5, 0.62, 0.74, 0.86, 0.97].map((share, index) =>
    led(onEnd(share, 0), onEnd(share, 1), LEDS[index]!),
  );
  // The loose end is drawn before the turns, so the coil covers its start. Its LEDs begin at the
  // share 0.5, clear of the coil.
  return {
    shownWidth: 150,
    width: 640,
    height: 400,
    content: `<defs>${blur('halo', 7)}</defs>${shadow(270, 322, 440, 0.3)}
      ${tape(`M${end[0]}C${end.slice(1).join(' ')}`)}${endLeds.join('')}${turns.join('')}`,
  };
}

export const lamps: Record<string, Drawing> = {
  bulb_e27: e27(false),
  bulb_e27_color: e27(true),
  bulb_e14: e14(false),
  bulb_e14_color: e14(true),
  bulb_gu10: gu10(false),
  bulb_gu10_color: gu10(true),
  bulb_g95_vintage: g95,
  led_strip: strip(),
};
