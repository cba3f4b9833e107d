export interface Drawing {
  width: number;
  height: number;
  content: string;
  /** The largest width at which a screen shows the picture, in points. By default, the width of the drawing. */
  shownWidth?: number;
}

export const toSvg = ({ width, height, content }: Drawing, scale = 1) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width * scale}" height="${height * scale}" viewBox="0 0 ${width} ${height}">${content}</svg>`;

type Stop = readonly [offset: number, color: string, opacity?: number];
const stops = (list: readonly Stop[]) =>
  list
    .map(
      ([at, color, opacity = 1]) => `<stop offset="${at}" stop-color="${color}" stop-opacity="${opacity}"/>`,
    )
    .join('');

export const across = (id: string, ...list: Stop[]) =>
  `<linearGradient id="${id}">${stops(list)}</linearGradient>`;
export const down = (id: string, ...list: Stop[]) =>
  `<linearGradient id="${id}" x2="0" y2="1">${stops(list)}</linearGradient>`;
export const around = (id: string, cx: number, cy: number, r: number, ...list: Stop[]) =>
  `<radialGradient id="${id}" cx="${cx}" cy="${cy}" r="${r}">${stops(list)}</radialGradient>`;

export const blur = (id: string, by: number) =>
  `<filter id="${id}" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="${by}"/></filter>`;

export const shadow = (x: number, y: number, width: number, strength = 0.35) =>
  `<filter id="ground" x="-50%" y="-200%" width="200%" height="500%"><feGaussianBlur stdDeviation="9 5"/></filter>
  <ellipse cx="${x}" cy="${y}" rx="${width / 2}" ry="9" fill="#0d1020" opacity="${strength}" filter="url(#ground)"/>`;
