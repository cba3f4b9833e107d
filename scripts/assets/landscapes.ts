import { box, circle, ellipse, glow, line, linear, path, ridge, scattered, sky } from './drawing.ts';
import {
  bird,
  breeze,
  cloud,
  grass,
  leaf,
  light,
  moon,
  pine,
  pines,
  snowflakes,
  stars,
  sun,
  waves,
} from './nature.ts';

export type Landscape = (height: number, night: boolean) => string;

/** `above` is SVG markup that is drawn in the sky, such as the moon. */
export const snowyHills = (height: number, night: boolean, above = ''): string => {
  const [far, middle, near, trees] = night
    ? ['#2F4E86', '#45689F', '#5878AE', '#16294F']
    : ['#C9DDF0', '#E2EEF8', '#FFFFFF', '#6F93AC'];
  return (
    sky(height, night ? ['#0B1A45', '#1C3A75', '#5376AE'] : ['#9CC3E6', '#CFE3F4', '#F4F9FD']) +
    (night ? stars(height, 3) : '') +
    above +
    path(
      ridge(
        [0.55, 0.47, 0.56, 0.44, 0.55].map((y) => y * height),
        height,
      ),
      far!,
    ) +
    pines(11, 22, height * 0.62, 12, trees!) +
    path(
      ridge(
        [0.62, 0.66, 0.6, 0.64, 0.68].map((y) => y * height),
        height,
      ),
      middle!,
    ) +
    pines(12, 7, height * 0.78, 20, trees!) +
    path(
      ridge(
        [0.8, 0.74, 0.79, 0.84, 0.78].map((y) => y * height),
        height,
      ),
      near!,
    )
  );
};

export const winter: Landscape = (height, night) =>
  snowyHills(height, night, light(night, 74, height * 0.22, 7)) + snowflakes(height, 5, 70);

export const windyMeadow: Landscape = (height, night) => {
  const wind = night ? '#A9BDE0' : '#FFFFFF';
  return (
    sky(height, night ? ['#121B3C', '#2B3F6E', '#5C6F97'] : ['#7DB9E8', '#BFE0F2', '#F3F7E4']) +
    (night ? stars(height, 21) : '') +
    light(night, 24, height * 0.24, 6.5) +
    cloud(72, height * 0.2, 1.1, night ? '#5C6F97' : '#FFFFFF') +
    path(
      ridge(
        [0.68, 0.6, 0.66, 0.58, 0.64].map((y) => y * height),
        height,
      ),
      night ? '#2D4A4C' : '#A8CF86',
    ) +
    path(
      ridge(
        [0.76, 0.8, 0.72, 0.78, 0.74].map((y) => y * height),
        height,
      ),
      night ? '#20383B' : '#82B765',
    ) +
    grass(
      22,
      90,
      height * 0.86,
      height + 4,
      night ? ['#31514F', '#456A62'] : ['#5E9A4B', '#A9D27B', '#6FAA55'],
    ) +
    breeze(14, height * 0.46, 40, wind) +
    breeze(46, height * 0.35, 32, wind) +
    bird(62, height * 0.42, 4, night ? '#0C142E' : '#3D5A73') +
    bird(73, height * 0.36, 3, night ? '#0C142E' : '#3D5A73') +
    bird(52, height * 0.33, 2.4, night ? '#0C142E' : '#3D5A73')
  );
};

export const brook: Landscape = (height, night) => {
  const water = night ? ['#8FA9D6', '#3F619B', '#274372'] : ['#E4F6FB', '#8CCBE4', '#4D9FC8'];
  const top = height * 0.5;
  const stream = `M50 ${top}C60 ${top + 6} 34 ${top + 10} 42 ${height * 0.68}C50 ${height * 0.8} 26 ${height * 0.84} 18 ${height}L84 ${height}C80 ${height * 0.86} 62 ${height * 0.78} 58 ${height * 0.68}C54 ${top + 10} 66 ${top + 6} 54 ${top}Z`;
  return (
    sky(height, night ? ['#101C3D', '#2C4672'] : ['#BFE3F2', '#F0F8EC']) +
    (night ? stars(height, 31) : '') +
    light(night, 70, height * 0.2, 6) +
    path(
      ridge(
        [0.4, 0.3, 0.42, 0.34, 0.44].map((y) => y * height),
        height,
      ),
      night ? '#25406A' : '#B5D3D8',
    ) +
    pines(32, 20, height * 0.5, 16, night ? '#16304A' : '#6DA07F') +
    path(
      ridge(
        [0.48, 0.5, 0.51, 0.5, 0.47].map((y) => y * height),
        height,
      ),
      night ? '#1C3B42' : '#93C47D',
    ) +
    linear(water, (fill) => path(stream, fill)) +
    scattered(33, 26, [30, height * 0.6, 68, height * 0.98], (x, y, random) =>
      line(`M${x} ${y}q${2 + random() * 3} -0.9 ${4 + random() * 5} 0`, '#FFFFFF', 0.5, 0.55),
    ) +
    scattered(34, 9, [12, height * 0.72, 36, height], (x, y, random) =>
      ellipse(x, y, 3 + random() * 3, 2 + random() * 1.6, night ? '#3B4C63' : '#A9B3B2'),
    ) +
    scattered(35, 9, [66, height * 0.72, 92, height], (x, y, random) =>
      ellipse(x, y, 3 + random() * 3, 2 + random() * 1.6, night ? '#46586F' : '#BAC3C0'),
    )
  );
};

export const ocean: Landscape = (height, night) =>
  sky(height * 0.6, night ? ['#0A1233', '#24407A', '#6C86B8'] : ['#8CC8EE', '#CBE8F6', '#FDF3DC']) +
  (night ? stars(height, 41) : cloud(26, height * 0.2, 1, '#FFFFFF')) +
  light(night, 60, height * 0.3, 8) +
  waves(
    height * 0.52,
    height,
    night
      ? ['#3D5C96', '#2F4C85', '#243F74', '#1A3162', '#12244E']
      : ['#9BD6E6', '#74C2DB', '#50ACCE', '#3695BE', '#267FAA'],
  ) +
  scattered(42, 24, [48, height * 0.54, 72, height * 0.9], (x, y, random) =>
    line(`M${x} ${y}h${2 + random() * 5}`, night ? '#DDE6FF' : '#FFF6D2', 0.5, 0.6),
  );

export const emptyBeach: Landscape = (height, night) =>
  sky(height * 0.6, night ? ['#141C42', '#4A4A7C', '#B57F8C'] : ['#86C9EC', '#D9F0F5', '#FFF4DC']) +
  (night ? stars(height, 51) : '') +
  light(night, 28, height * 0.26, 7) +
  box(0, height * 0.5, 100, height * 0.5, night ? '#35538A' : '#5DB9D3') +
  box(0, height * 0.57, 100, height * 0.5, night ? '#2B467B' : '#7FCFDD') +
  path(
    ridge(
      [0.64, 0.68, 0.71, 0.76, 0.84].map((y) => y * height),
      height,
    ),
    night ? '#7080AB' : '#FFFFFF',
  ) +
  path(
    ridge(
      [0.66, 0.7, 0.73, 0.785, 0.87].map((y) => y * height),
      height,
    ),
    night ? '#7C6F86' : '#F6DFAE',
  ) +
  scattered(52, 40, [2, height * 0.82, 70, height], (x, y) =>
    circle(x, y, 0.3, night ? '#5E5470' : '#DDBE83'),
  );

export const beach: Landscape = (height, night) =>
  emptyBeach(height, night) +
  bird(56, height * 0.28, 6.5, night ? '#E6E3F2' : '#44616F') +
  bird(76, height * 0.38, 4.5, night ? '#E6E3F2' : '#44616F') +
  bird(68, height * 0.19, 3.2, night ? '#E6E3F2' : '#44616F');

export const forest: Landscape = (height, night) => {
  const [far, middle, near] = night ? ['#31576A', '#234A58', '#12303A'] : ['#B4D6B4', '#82B58B', '#3F7F5B'];
  const [hill, ground] = night ? ['#28505E', '#1B3E48'] : ['#9CC79C', '#6DA676'];
  const ray = (x: number) =>
    path(`M${x} 0L${x + 8} 0L${x - 22} ${height}L${x - 46} ${height}Z`, '#FFFBE0', night ? 0.05 : 0.22);
  return (
    sky(height, night ? ['#10233A', '#2F5566'] : ['#DDF0D8', '#F6F7DC']) +
    light(night, 66, height * 0.2, 6) +
    pines(61, 20, height * 0.58, 26, far!) +
    path(
      ridge(
        [0.56, 0.6, 0.57, 0.6, 0.56].map((y) => y * height),
        height,
      ),
      hill!,
    ) +
    pines(64, 11, height * 0.72, 32, middle!) +
    path(
      ridge(
        [0.7, 0.74, 0.76, 0.73, 0.7].map((y) => y * height),
        height,
      ),
      ground!,
    ) +
    ray(74) +
    ray(100) +
    pine(10, height * 0.93, 50, near!) +
    pine(27, height * 0.97, 36, near!) +
    pine(88, height * 0.95, 56, near!) +
    path(
      ridge(
        [0.88, 0.92, 0.95, 0.93, 0.89].map((y) => y * height),
        height,
      ),
      near!,
    ) +
    bird(42, height * 0.24, 3.6, near!) +
    bird(52, height * 0.17, 2.6, near!)
  );
};

export const autumn: Landscape = (height, night) => {
  const colors = night
    ? ['#A4552B', '#8C3D2B', '#9E6C2A', '#6E3328']
    : ['#E58A35', '#D2572F', '#F2B844', '#B9472D'];
  const crown = (seed: number, x: number, y: number) =>
    scattered(seed, 30, [x - 15, y - 12, x + 15, y + 10], (left, top, random) =>
      circle(left, top, 4 + random() * 4, colors[Math.floor(random() * 4)]!, 0.9),
    );
  const trunk = (x: number, y: number) =>
    path(
      `M${x - 2} ${y}L${x - 1} ${y - 30}L${x + 1} ${y - 30}L${x + 2.4} ${y}Z`,
      night ? '#3A2430' : '#80543B',
    );
  return (
    sky(height, night ? ['#1D1B3D', '#5B3F5C', '#9A6258'] : ['#F7E2C0', '#FBEFD8', '#F9DDB0']) +
    (night ? stars(height, 71) + moon(54, height * 0.2, 5) : sun(54, height * 0.24, 6)) +
    path(
      ridge(
        [0.66, 0.6, 0.64, 0.59, 0.65].map((y) => y * height),
        height,
      ),
      night ? '#5A3B4C' : '#EFC58C',
    ) +
    trunk(18, height * 0.82) +
    crown(72, 18, height * 0.4) +
    trunk(84, height * 0.8) +
    crown(73, 84, height * 0.36) +
    path(
      ridge(
        [0.78, 0.8, 0.77, 0.8, 0.77].map((y) => y * height),
        height,
      ),
      night ? '#4A2D38' : '#D99A58',
    ) +
    scattered(74, 80, [0, height * 0.82, 100, height], (x, y, random) =>
      leaf(x, y, 0.4 + random() * 0.4, random() * 360, colors[Math.floor(random() * 4)]!),
    ) +
    scattered(75, 9, [28, height * 0.3, 74, height * 0.75], (x, y, random) =>
      leaf(x, y, 0.5 + random() * 0.3, random() * 360, colors[Math.floor(random() * 4)]!),
    )
  );
};

export const thunderstorm: Landscape = (height, night) => {
  const [high, low] = night ? ['#2A3350', '#3B4768'] : ['#8796AA', '#A6B4C4'];
  return (
    sky(height, night ? ['#121930', '#2B3658', '#46557D'] : ['#6F7F95', '#A9B8C6', '#D6DDDD']) +
    path(
      `M60 ${height * 0.3}L48 ${height * 0.52}L56 ${height * 0.52}L46 ${height * 0.74}L68 ${height * 0.46}L59 ${height * 0.46}L68 ${height * 0.3}Z`,
      '#FFE98A',
    ) +
    glow(58, height * 0.5, 34, '#FFF2B0', 0.4) +
    cloud(30, height * 0.27, 2.4, high!, 1) +
    cloud(72, height * 0.24, 2.7, low!, 1) +
    path(
      ridge(
        [0.82, 0.76, 0.8, 0.74, 0.8].map((y) => y * height),
        height,
      ),
      night ? '#1F3A3C' : '#7FA07F',
    ) +
    path(
      ridge(
        [0.88, 0.9, 0.86, 0.89, 0.86].map((y) => y * height),
        height,
      ),
      night ? '#172D31' : '#658A6A',
    ) +
    scattered(81, 110, [0, height * 0.3, 104, height], (x, y, random) => {
      const length = 2.5 + random() * 4;
      return line(`M${x} ${y}l${-length * 0.3} ${length}`, '#E8F1FA', 0.4, 0.55);
    })
  );
};
