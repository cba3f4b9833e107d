import { Resvg } from '@resvg/resvg-js';
import type { RGBColor } from '../../../src/core/colors/colors.ts';
import { picture } from '../drawing.ts';

/** A part of a picture, as shares of its height. */
interface Part {
  top: number;
  bottom: number;
}

export interface RenderedPicture {
  /** Returns the colours of all pixels in a part of the picture. */
  colorsIn(part: Part): RGBColor[];
  /**
   * Returns the places ("x, y") in a part of the picture where a letter would be hard to read, because more than a third
   * of it would be on colours on which it can't be seen.
   */
  findUnreadablePlaces(part: Part, canBeSeenOn: (color: RGBColor) => boolean): string[];
}

/** The size of a letter on a phone, in pixels. */
const LETTER = { width: 8, height: 12 };

export function renderPicture(drawing: string, width: number, height: number): RenderedPicture {
  const { pixels } = new Resvg(picture(width, height, drawing)).render();

  function colorAt(x: number, y: number): RGBColor {
    const [red = 0, green = 0, blue = 0] = pixels.subarray(4 * (y * width + x));
    return { red, green, blue };
  }

  function colorsInBox(left: number, top: number, right: number, bottom: number): RGBColor[] {
    const colors: RGBColor[] = [];
    for (let y = top; y < bottom; y++) for (let x = left; x < right; x++) colors.push(colorAt(x, y));
    return colors;
  }

  return {
    colorsIn: ({ top, bottom }) => colorsInBox(0, Math.ceil(height * top), width, height * bottom),
    findUnreadablePlaces({ top, bottom }, canBeSeenOn) {
      const places: string[] = [];
      for (let y = Math.ceil(height * top); y + LETTER.height <= height * bottom; y += LETTER.height)
        for (let x = 0; x + LETTER.width <= width; x += LETTER.width) {
          const colors = colorsInBox(x, y, x + LETTER.width, y + LETTER.height);
          const hidden = colors.filter((color) => !canBeSeenOn(color));
          if (hidden.length > colors.length / 3) places.push(`${x}, ${y}`);
        }
      return places;
    },
  };
}
