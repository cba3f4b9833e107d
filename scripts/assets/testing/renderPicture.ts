import { Resvg } from '@resvg/resvg-js';
import type { RGBColor } from '../../../src/core/colors/colors.ts';
import { picture } from '../drawing.ts';

export interface RenderedPicture {
  width: number;
  height: number;
  colorAt(x: number, y: number): RGBColor;
}

export function renderPicture(drawing: string, width: number, height: number): RenderedPicture {
  const { pixels } = new Resvg(picture(width, height, drawing)).render();
  return {
    width,
    height,
    colorAt(x, y) {
      const [red = 0, green = 0, blue = 0] = pixels.subarray(4 * (y * width + x));
      return { red, green, blue };
    },
  };
}

/** The size of a letter on a phone, in pixels. */
const LETTER = { width: 8, height: 12 };

/**
 * Returns the places ("x, y") where more than a third of a letter would be hard to see. `top` and `bottom` are the part
 * of the picture that can be below texts, as shares of its height.
 */
export function findHidingPlaces(
  { width, height, colorAt }: RenderedPicture,
  { top, bottom }: { top: number; bottom: number },
  isHiddenOn: (color: RGBColor) => boolean,
): string[] {
  const places: string[] = [];
  for (let y = Math.ceil(height * top); y + LETTER.height <= height * bottom; y += LETTER.height)
    for (let x = 0; x + LETTER.width <= width; x += LETTER.width) {
      let hidden = 0;
      for (let row = 0; row < LETTER.height; row++)
        for (let column = 0; column < LETTER.width; column++)
          if (isHiddenOn(colorAt(x + column, y + row))) hidden++;
      if (hidden > (LETTER.width * LETTER.height) / 3) places.push(`${x}, ${y}`);
    }
  return places;
}
