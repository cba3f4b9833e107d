import { blurred, circle, ellipse, glow, line, moved, path, ridge, scattered } from './drawing.ts';

export const stars = (height: number, seed: number) =>
  scattered(seed, 60, [0, 0, 100, height * 0.6], (x, y, random) =>
    circle(x, y, 0.15 + random() * 0.3, '#FFFFFF', 0.3 + random() * 0.6),
  );

export const moon = (x: number, y: number, radius: number): string =>
  glow(x, y, radius * 4, '#DDE6FF', 0.45) +
  circle(x, y, radius, '#F4F1E4') +
  circle(x - radius * 0.3, y - radius * 0.2, radius * 0.18, '#DDD9C8', 0.7) +
  circle(x + radius * 0.35, y + radius * 0.3, radius * 0.26, '#DDD9C8', 0.7);

export const sun = (x: number, y: number, radius: number) =>
  glow(x, y, radius * 5, '#FFF3B8', 0.8) + circle(x, y, radius, '#FFF6D2');

export const light = (night: boolean, x: number, y: number, radius: number) =>
  night ? moon(x, y, radius) : sun(x, y, radius);

export const cloud = (x: number, y: number, scale: number, color: string, opacity = 0.8): string =>
  moved(
    x,
    y,
    `<g opacity="${opacity}">${blurred(
      0.5,
      ellipse(0, 0, 13, 3.6, color) + circle(-4, -3, 4.6, color) + circle(3, -4.2, 6, color),
    )}</g>`,
    scale,
  );

export const bird = (x: number, y: number, size: number, color: string): string =>
  line(
    `M${x - size} ${y - size * 0.35}q${size * 0.6} ${-size * 0.5} ${size} ${size * 0.35}q${size * 0.4} ${-size * 0.85} ${size} ${-size * 0.35}`,
    color,
    size * 0.16,
  );

export const pine = (x: number, y: number, size: number, color: string) => {
  const branches = [0, 1, 2].map((tier) => {
    const width = size * (0.2 + tier * 0.09);
    const top = y - size + tier * size * 0.26;
    return `M${x} ${top}L${x + width} ${top + size * 0.42}L${x - width} ${top + size * 0.42}Z`;
  });
  const trunk = `M${x - size * 0.04} ${y - size * 0.1}h${size * 0.08}v${size * 0.12}h${-size * 0.08}Z`;
  return path([...branches, trunk].join(''), color);
};

export const pines = (seed: number, count: number, y: number, size: number, color: string) =>
  scattered(seed, count, [-3, y - 2, 103, y + 2], (x, base, random) =>
    pine(x, base, size * (0.7 + random() * 0.6), color),
  );

export const snowflakes = (height: number, seed: number, count: number): string =>
  scattered(seed, count, [0, 0, 100, height], (x, y, random) =>
    circle(x, y, 0.3 + random() ** 3 * 1.3, '#FFFFFF', 0.35 + random() * 0.5),
  );

export const grass = (seed: number, count: number, top: number, bottom: number, colors: string[]) =>
  scattered(seed, count, [-4, top, 100, bottom], (x, y, random) => {
    const size = 4 + random() * 6;
    return line(
      `M${x} ${y}q${size * 0.15} ${-size * 0.7} ${size * 0.7} ${-size}`,
      colors[Math.floor(random() * colors.length)]!,
      0.5,
    );
  });

export const breeze = (x: number, y: number, length: number, color: string) =>
  line(
    `M${x} ${y}c${length * 0.3} -5 ${length * 0.5} 5 ${length * 0.8} 0c${length * 0.2} -4 ${length * 0.1} -9 -2 -8c-4 1 -3 6 1 5`,
    color,
    0.7,
    0.7,
  );

/** Rows of waves, with the nearest one at the bottom. */
export const waves = (top: number, bottom: number, colors: string[]) =>
  colors
    .map((color, row) => {
      const y = top + ((bottom - top) * row) / colors.length;
      const crests = Array.from(
        { length: 7 },
        (_, index) => y + ((index + row) % 2 ? 1.4 : -1.4) * (1 + row * 0.35),
      );
      return path(ridge(crests, bottom + 1), color);
    })
    .join('');

export const leaf = (x: number, y: number, size: number, turn: number, color: string) =>
  moved(
    x,
    y,
    path('M0 -5C4 -3 4 3 0 6C-4 3 -4 -3 0 -5Z', color) + line('M0 -4L0 8', '#7A3E1D', 0.4, 0.6),
    size,
    turn,
  );
