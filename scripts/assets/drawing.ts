/**
 * SVG helpers for the pictures in this folder. Every picture is 100 units wide. Functions that draw a scene take the
 * picture's height in the same units, so that the scene can fill a phone's screen as well as a square tile.
 */

/** Returns a generator of random numbers from 0 to 1. The same seed always gives the same numbers. */
export function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

let lastId = 0;
const nextId = () => `a${++lastId}`;

type Draw = (fill: string) => string;

const stopsOf = (colors: string[]) =>
  colors
    .map((color, index) => `<stop offset="${index / (colors.length - 1)}" stop-color="${color}"/>`)
    .join('');

/** Draws a shape with a linear gradient, by default from top to bottom. */
export function linear(colors: string[], draw: Draw, [x2, y2]: [number, number] = [0, 1]): string {
  const id = nextId();
  return `<linearGradient id="${id}" x1="0" y1="0" x2="${x2}" y2="${y2}">${stopsOf(colors)}</linearGradient>${draw(`url(#${id})`)}`;
}

/** Draws a shape with a radial gradient, from the middle outwards. */
export function radial(colors: string[], draw: Draw, [cx, cy]: [number, number] = [0.5, 0.5]): string {
  const id = nextId();
  return `<radialGradient id="${id}" cx="${cx}" cy="${cy}" r="0.5">${stopsOf(colors)}</radialGradient>${draw(`url(#${id})`)}`;
}

export function blurred(amount: number, content: string): string {
  const id = nextId();
  return `<filter id="${id}" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="${amount}"/></filter><g filter="url(#${id})">${content}</g>`;
}

export function clipped(shape: string, content: string): string {
  const id = nextId();
  return `<clipPath id="${id}">${shape}</clipPath><g clip-path="url(#${id})">${content}</g>`;
}

export const circle = (x: number, y: number, radius: number, fill: string, opacity = 1): string =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}" opacity="${opacity}"/>`;

export const ellipse = (x: number, y: number, rx: number, ry: number, fill: string, opacity = 1): string =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${fill}" opacity="${opacity}"/>`;

export const path = (d: string, fill: string, opacity = 1): string =>
  `<path d="${d}" fill="${fill}" opacity="${opacity}"/>`;

export const line = (d: string, color: string, width: number, opacity = 1): string =>
  `<path d="${d}" fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" opacity="${opacity}"/>`;

export const box = (x: number, y: number, width: number, height: number, fill: string, radius = 0): string =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" fill="${fill}"/>`;

export const moved = (x: number, y: number, content: string, scale = 1, turn = 0): string =>
  `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${scale})">${content}</g>`;

export const sky = (height: number, colors: string[]): string =>
  linear(colors, (fill) => box(0, 0, 100, height, fill));

export function glow(x: number, y: number, radius: number, color: string, strength = 1): string {
  const id = nextId();
  const stops = [1, 0.55, 0.2, 0]
    .map(
      (part, index) =>
        `<stop offset="${index / 3}" stop-color="${color}" stop-opacity="${part * strength}"/>`,
    )
    .join('');
  return `<radialGradient id="${id}">${stops}</radialGradient>${circle(x, y, radius, `url(#${id})`)}`;
}

export function scattered(
  seed: number,
  count: number,
  [left, top, right, bottom]: [number, number, number, number],
  draw: (x: number, y: number, random: () => number) => string,
): string {
  const random = randomNumbers(seed);
  let drawn = '';
  for (let index = 0; index < count; index++) {
    const x = left + random() * (right - left);
    const y = top + random() * (bottom - top);
    drawn += draw(Math.round(x * 100) / 100, Math.round(y * 100) / 100, random);
  }
  return drawn;
}

/** Returns the outline of hills: a curve through the given heights, at equal distances, closed at the bottom. */
export function ridge(heights: number[], bottom: number): string {
  const step = 100 / (heights.length - 1);
  let d = `M-1 ${bottom}L-1 ${heights[0]}`;
  for (let index = 1; index < heights.length; index++) {
    const from = (index - 1) * step;
    const middle = from + step / 2;
    d += `C${middle} ${heights[index - 1]} ${middle} ${heights[index]} ${from + step} ${heights[index]}`;
  }
  return `${d}L101 ${heights.at(-1)}L101 ${bottom}Z`;
}

export const picture = (width: number, height: number, content: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 100 ${(100 * height) / width}">${content}</svg>`;
