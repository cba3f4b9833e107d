import { blurred, box, circle, clipped, ellipse, glow, line, linear, moved, path, sky } from './drawing.ts';
import type { Landscape } from './landscapes.ts';
import { cloud, moon } from './nature.ts';

const flame = (size: number, color: string) =>
  path(
    'M0 0C-9 -2 -10 -12 -4 -19C-4 -14 -1 -14 0 -17C1 -22 -1 -26 1 -30C8 -22 12 -10 7 -3C5 -1 3 0 0 0Z',
    color,
  ).replace('<path', `<path transform="scale(${size})"`);

export const fireplace: Landscape = (height, night) => {
  const [wall, stone, shade] = night ? ['#3A2A33', '#5A4450', '#2A1D25'] : ['#EBD9C4', '#C9AE95', '#A98D76'];
  const floor = height * 0.74;
  const opening = `M20 ${floor}V${height * 0.44}Q50 ${height * 0.24} 80 ${height * 0.44}V${floor}Z`;
  const log = (x: number, y: number, turn: number) =>
    moved(x, y, box(-17, -3, 34, 6, '#6B4029', 3) + ellipse(17, 0, 1.8, 3, '#C08A58'), 1, turn);
  return (
    sky(height, [wall!, wall!]) +
    box(10, height * 0.2, 80, height * 0.7, stone!, 3) +
    box(6, height * 0.16, 88, 6, shade!, 2) +
    path(opening, '#1D1114') +
    clipped(
      `<path d="${opening}"/>`,
      glow(50, floor - 10, 44, '#FF8A2B', 0.9) +
        moved(36, floor - 5, flame(0.95, '#E2572B'), 1, -6) +
        moved(64, floor - 5, flame(1, '#E2572B'), 1, 5) +
        moved(50, floor - 4, flame(1.35, '#F47B2A')) +
        moved(43, floor - 4, flame(0.85, '#FBB03B'), 1, -4) +
        moved(57, floor - 4, flame(0.8, '#FBB03B'), 1, 4) +
        moved(50, floor - 4, flame(0.7, '#FFE9A0')),
    ) +
    log(44, floor - 3, 5) +
    log(57, floor - 3.5, -7) +
    box(0, floor, 100, height - floor, shade!) +
    glow(50, floor + 3, 46, '#FFB25C', night ? 0.5 : 0.3)
  );
};

export const sleepingCat: Landscape = (height, night) => {
  const [wall, frame, cushion, fur, dark] = night
    ? ['#2E2C4A', '#51507A', '#5B4A80', '#C98B55', '#9D6539']
    : ['#FBEBD8', '#FFFFFF', '#7FA9B8', '#EFAE6E', '#D48A49'];
  const base = height * 0.74;
  const view = { x: 18, y: height * 0.08, width: 64, height: height * 0.42 };
  return (
    sky(height, [wall!, wall!]) +
    box(view.x - 3, view.y - 3, view.width + 6, view.height + 6, frame!, 2) +
    clipped(
      box(view.x, view.y, view.width, view.height, '#000'),
      linear(night ? ['#0F1638', '#34497F'] : ['#A9DAF2', '#E6F5F4'], (fill) =>
        box(view.x, view.y, view.width, view.height, fill),
      ) +
        (night
          ? moon(66, view.y + 12, 5)
          : cloud(60, view.y + 18, 0.9, '#FFFFFF') + cloud(34, view.y + 26, 0.7, '#FFFFFF')),
    ) +
    box(49, view.y, 2, view.height, frame!) +
    box(0, height * 0.88, 100, height * 0.12, night ? '#3F3350' : '#E2BE94') +
    blurred(1.5, ellipse(50, height * 0.93, 40, 3, '#000000', 0.25)) +
    box(12, base, 76, height * 0.13, cushion!, 7) +
    ellipse(53, base - 9, 29, 15, fur!) +
    line(`M80 ${base - 6}C84 ${base + 5} 58 ${base + 5} 44 ${base + 1}`, dark!, 5) +
    [46, 54, 62].map((x) => line(`M${x} ${base - 23}q3 4 1 9`, dark!, 2, 0.8)).join('') +
    path(`M21 ${base - 18}L22 ${base - 29}L31 ${base - 22}Z`, dark!) +
    path(`M43 ${base - 18}L42 ${base - 29}L34 ${base - 22}Z`, dark!) +
    ellipse(32, base - 11, 13.5, 11.5, fur!) +
    line(`M23.5 ${base - 12}q3 2.6 6 0`, '#5A3A25', 0.9) +
    line(`M35 ${base - 12}q3 2.6 6 0`, '#5A3A25', 0.9) +
    path(`M31 ${base - 8.5}h3l-1.5 1.8Z`, '#B4564C') +
    line(`M32.5 ${base - 6.7}q-2 2 -4 0.4M32.5 ${base - 6.7}q2 2 4 0.4`, '#5A3A25', 0.6) +
    line(
      `M22 ${base - 8}l-8 -1M22 ${base - 6}l-8 1.4M43 ${base - 8}l8 -1M43 ${base - 6}l8 1.4`,
      night ? '#F1E4D6' : '#FFFFFF',
      0.4,
    ) +
    circle(26, base - 6, 1.6, '#F08A7A', 0.35) +
    circle(39, base - 6, 1.6, '#F08A7A', 0.35)
  );
};
