/*
 * Renders each theme's skin at a small size and compares every pixel behind the tabs with the
 * colours of the active and the inactive tab.
 */
import { Resvg } from '@resvg/resvg-js';
import { expect, it } from 'vitest';
import { themes } from '../../src/core/themes/themes.ts';
import { picture } from './drawing.ts';
import { skins } from './skins.ts';

const [WIDTH, HEIGHT] = [90, 160];

/**
 * Approximates the sRGB curve with a power of 2.2. The 0.05 is already added, so dividing two
 * results gives a contrast.
 */
const luminance = (colour: readonly number[]) => {
  const [red = 0, green = 0, blue = 0] = colour.map((value) => (value / 255) ** 2.2);
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05;
};

it.each(themes)('the tabs stand out from the picture of $name', ({ backgroundImageUrl, colors }) => {
  const skin = skins[backgroundImageUrl!.split('/').at(-1)!]!;
  const { pixels } = new Resvg(picture(WIDTH, HEIGHT, skin((100 * HEIGHT) / WIDTH))).render();
  const ground: number[] = [];
  // Pixels take four bytes. The first row is 147, as 146.67 is rounded up.
  for (let at = 4 * WIDTH * Math.ceil((HEIGHT * 11) / 12); at < pixels.length; at += 4)
    ground.push(luminance([...pixels.subarray(at, at + 3)]));

  for (const colour of [colors.tab.active, colors.tab.inactive]) {
    const tab = luminance([1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16)));
    // One of the two quotients is at least 1, whichever colour is lighter.
    expect(Math.min(...ground.map((behind) => Math.max(tab / behind, behind / tab)))).toBeGreaterThan(1.5);
  }
});
