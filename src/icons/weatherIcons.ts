import { picture } from './Drawing';
import { OWN } from './ownColors';
import { circle } from './paths';
import { area, line, type Paint, place, type Shape } from './shapes';

/** What lights the sky: the sun by day, the moon by night, the sun under the horizon in polar twilight. */
type Light = 'day' | 'night' | 'twilight';
type Fall = 'rain' | 'sleet' | 'snow';
type Strength = 1 | 2 | 3;

const SIZE = 40;

type Angles = readonly number[];
const ALL_ROUND: Angles = [0, 45, 90, 135, 180, 225, 270, 315];
/** The rays that a cloud before the light leaves free; the stump of a ray would look like dirt. */
const BESIDE_SMALL_CLOUD: Angles = [0, 45, 225, 270, 315];
const BESIDE_CLOUD: Angles = [0, 45, 90];

const rays = (from: number, to: number, angles: Angles, paint: Paint): Shape => {
  const point = (radius: number, degrees: number) => {
    const angle = (degrees * Math.PI) / 180;
    return `${(20 + radius * Math.sin(angle)).toFixed(2)} ${(20 - radius * Math.cos(angle)).toFixed(2)}`;
  };
  return line(angles.map((angle) => `M${point(from, angle)}L${point(to, angle)}`).join(''), paint);
};

const LIGHTS: Record<Light, (seen: Angles) => Shape[]> = {
  day: (seen) => [area(circle(20, 20, 8), OWN.sun, OWN.amber), rays(12, 15.5, seen, OWN.amber)],
  night: () => [area('M9 23.5A12.5 12.5 0 1 0 23 8.5a10 10 0 0 1-14 15Z', '#FFE9A8', OWN.violet)],
  twilight: (seen) => [
    area('M10 24a10 10 0 0 1 20 0Z', OWN.coral, OWN.violet),
    line(seen.includes(180) ? 'M4 24h32M12 30h16' : 'M4 24h32', OWN.violet),
    rays(
      14,
      17.5,
      seen.filter((angle) => angle <= 45 || angle >= 315),
      OWN.violet,
    ),
  ],
};

const CLOUD = 'M11 27a7 7 0 0 1-.7-13.95A10 10 0 0 1 29.2 12.1A7.6 7.6 0 0 1 29.5 27Z';
const cloud = (paint: Paint = OWN.paper) => area(CLOUD, paint, OWN.slate);

const drop = (x: number, y: number) => line(`M${x + 0.8} ${y - 2.2}l-1.6 4.4`, OWN.blue);
const flake = (x: number, y: number): Shape =>
  line(`M${x - 2.4} ${y}h4.8M${x - 1.2} ${y - 2.1}l2.4 4.2M${x + 1.2} ${y - 2.1}l-2.4 4.2`, OWN.blue, 1.3);

/** Where drops and flakes fall, by their number: under the middle of the cloud, or beside a bolt. */
type Places = Record<number, readonly (readonly [x: number, y: number])[]>;
const UNDER_CLOUD: Places = {
  1: [[18, 28]],
  2: [
    [13.5, 28],
    [22.5, 28],
  ],
  3: [
    [9, 28],
    [18, 28],
    [27, 28],
  ],
  5: [
    [9, 28],
    [18, 28],
    [27, 28],
    [13.5, 34.5],
    [22.5, 34.5],
  ],
};
const LEFT = [8, 28] as const;
const RIGHT = [28, 28] as const;
const BESIDE_BOLT: Places = {
  1: [RIGHT],
  2: [LEFT, RIGHT],
  3: [LEFT, RIGHT, [24.5, 34.5]],
  4: [LEFT, RIGHT, [24.5, 34.5], [10.5, 34.5]],
};
/** From light to heavy; sleet shows at least one drop and one flake. */
const COUNTS = {
  calm: { places: UNDER_CLOUD, rain: [1, 3, 5], sleet: [2, 3, 5], snow: [1, 3, 5] },
  thunder: { places: BESIDE_BOLT, rain: [1, 2, 4], sleet: [2, 3, 4], snow: [1, 2, 4] },
};
const CLOUDS = [OWN.paper, OWN.mist, '#9EA9B9'] as const;

const BOLT = area('M19 18l-6 9h4.5l-2 8 7.5-10.5H18l3-6.5Z', OWN.sun, OWN.amber, 1.5);

interface Weather {
  light?: Light;
  fall: Fall;
  strength?: Strength;
  thunder?: boolean;
}

/** A shower leaves the sky's light in sight beside the cloud. */
/* @__NO_SIDE_EFFECTS__ */
const weather = ({ light, fall, strength = 2, thunder }: Weather) =>
  picture(() => {
    const { places, ...counts } = COUNTS[thunder ? 'thunder' : 'calm'];
    const fallen = places[counts[fall][strength - 1]!]!.map(([x, y], index) =>
      fall === 'snow' || (fall === 'sleet' && index % 2 === 1) ? flake(x, y) : drop(x, y),
    );
    const shapes = [
      ...place([cloud(CLOUDS[strength - 1])], 0.5, 0.5, 0.86),
      ...fallen,
      ...(thunder ? [BOLT] : []),
    ];
    return light
      ? [...place(LIGHTS[light](BESIDE_CLOUD), 13, 0, 0.7), ...place(shapes, -1, 2)]
      : place(shapes, 2, 1);
  }, SIZE);

/* @__NO_SIDE_EFFECTS__ */
const clear = (light: Light) => picture(() => LIGHTS[light](ALL_ROUND), SIZE);
/** The light in full, a small cloud before it. */
/* @__NO_SIDE_EFFECTS__ */
const fair = (light: Light) =>
  picture(
    () => [...place(LIGHTS[light](BESIDE_SMALL_CLOUD), 0, -2), ...place([cloud()], 15, 18, 0.55)],
    SIZE,
  );
/** More cloud than light. */
/* @__NO_SIDE_EFFECTS__ */
const partlyCloudy = (light: Light) =>
  picture(() => [...place(LIGHTS[light](BESIDE_CLOUD), 10, -1, 0.8), ...place([cloud()], -1, 7)], SIZE);

export const WeatherIcon01D = clear('day');
export const WeatherIcon01N = clear('night');
export const WeatherIcon01M = clear('twilight');
export const WeatherIcon02D = fair('day');
export const WeatherIcon02N = fair('night');
export const WeatherIcon02M = fair('twilight');
export const WeatherIcon03D = partlyCloudy('day');
export const WeatherIcon03N = partlyCloudy('night');
export const WeatherIcon03M = partlyCloudy('twilight');
export const WeatherIcon04 = picture(
  () => [...place([cloud(OWN.mist)], 10, 1, 0.75), ...place([cloud()], -1, 6)],
  SIZE,
);
export const WeatherIcon15 = picture(
  () => [...place([cloud()], 0, -3), line('M7 29h26M12 34.5h16', OWN.slate)],
  SIZE,
);

export const WeatherIcon05D = weather({ light: 'day', fall: 'rain' });
export const WeatherIcon05N = weather({ light: 'night', fall: 'rain' });
export const WeatherIcon05M = weather({ light: 'twilight', fall: 'rain' });
export const WeatherIcon06D = weather({ light: 'day', fall: 'rain', thunder: true });
export const WeatherIcon06N = weather({ light: 'night', fall: 'rain', thunder: true });
export const WeatherIcon06M = weather({ light: 'twilight', fall: 'rain', thunder: true });
export const WeatherIcon07D = weather({ light: 'day', fall: 'sleet' });
export const WeatherIcon07N = weather({ light: 'night', fall: 'sleet' });
export const WeatherIcon07M = weather({ light: 'twilight', fall: 'sleet' });
export const WeatherIcon08D = weather({ light: 'day', fall: 'snow' });
export const WeatherIcon08N = weather({ light: 'night', fall: 'snow' });
export const WeatherIcon08M = weather({ light: 'twilight', fall: 'snow' });
export const WeatherIcon09 = weather({ fall: 'rain' });
export const WeatherIcon10 = weather({ fall: 'rain', strength: 3 });
export const WeatherIcon11 = weather({ fall: 'rain', strength: 3, thunder: true });
export const WeatherIcon12 = weather({ fall: 'sleet' });
export const WeatherIcon13 = weather({ fall: 'snow' });
export const WeatherIcon14 = weather({ fall: 'snow', thunder: true });
export const WeatherIcon20D = weather({ light: 'day', fall: 'sleet', thunder: true });
export const WeatherIcon20N = weather({ light: 'night', fall: 'sleet', thunder: true });
export const WeatherIcon20M = weather({ light: 'twilight', fall: 'sleet', thunder: true });
export const WeatherIcon21D = weather({ light: 'day', fall: 'snow', thunder: true });
export const WeatherIcon21N = weather({ light: 'night', fall: 'snow', thunder: true });
export const WeatherIcon21M = weather({ light: 'twilight', fall: 'snow', thunder: true });
export const WeatherIcon22 = weather({ fall: 'rain', thunder: true });
export const WeatherIcon23 = weather({ fall: 'sleet', thunder: true });
export const WeatherIcon24D = weather({ light: 'day', fall: 'rain', strength: 1, thunder: true });
export const WeatherIcon24N = weather({ light: 'night', fall: 'rain', strength: 1, thunder: true });
export const WeatherIcon24M = weather({ light: 'twilight', fall: 'rain', strength: 1, thunder: true });
export const WeatherIcon25D = weather({ light: 'day', fall: 'rain', strength: 3, thunder: true });
export const WeatherIcon25N = weather({ light: 'night', fall: 'rain', strength: 3, thunder: true });
export const WeatherIcon25M = weather({ light: 'twilight', fall: 'rain', strength: 3, thunder: true });
export const WeatherIcon26D = weather({ light: 'day', fall: 'sleet', strength: 1, thunder: true });
export const WeatherIcon26N = weather({ light: 'night', fall: 'sleet', strength: 1, thunder: true });
export const WeatherIcon26M = weather({ light: 'twilight', fall: 'sleet', strength: 1, thunder: true });
export const WeatherIcon27D = weather({ light: 'day', fall: 'sleet', strength: 3, thunder: true });
export const WeatherIcon27N = weather({ light: 'night', fall: 'sleet', strength: 3, thunder: true });
export const WeatherIcon27M = weather({ light: 'twilight', fall: 'sleet', strength: 3, thunder: true });
export const WeatherIcon28D = weather({ light: 'day', fall: 'snow', strength: 1, thunder: true });
export const WeatherIcon28N = weather({ light: 'night', fall: 'snow', strength: 1, thunder: true });
export const WeatherIcon28M = weather({ light: 'twilight', fall: 'snow', strength: 1, thunder: true });
export const WeatherIcon29D = weather({ light: 'day', fall: 'snow', strength: 3, thunder: true });
export const WeatherIcon29N = weather({ light: 'night', fall: 'snow', strength: 3, thunder: true });
export const WeatherIcon29M = weather({ light: 'twilight', fall: 'snow', strength: 3, thunder: true });
export const WeatherIcon30 = weather({ fall: 'rain', strength: 1, thunder: true });
export const WeatherIcon31 = weather({ fall: 'sleet', strength: 1, thunder: true });
export const WeatherIcon32 = weather({ fall: 'sleet', strength: 3, thunder: true });
export const WeatherIcon33 = weather({ fall: 'snow', strength: 1, thunder: true });
export const WeatherIcon34 = weather({ fall: 'snow', strength: 3, thunder: true });
export const WeatherIcon40D = weather({ light: 'day', fall: 'rain', strength: 1 });
export const WeatherIcon40N = weather({ light: 'night', fall: 'rain', strength: 1 });
export const WeatherIcon40M = weather({ light: 'twilight', fall: 'rain', strength: 1 });
export const WeatherIcon41D = weather({ light: 'day', fall: 'rain', strength: 3 });
export const WeatherIcon41N = weather({ light: 'night', fall: 'rain', strength: 3 });
export const WeatherIcon41M = weather({ light: 'twilight', fall: 'rain', strength: 3 });
export const WeatherIcon42D = weather({ light: 'day', fall: 'sleet', strength: 1 });
export const WeatherIcon42N = weather({ light: 'night', fall: 'sleet', strength: 1 });
export const WeatherIcon42M = weather({ light: 'twilight', fall: 'sleet', strength: 1 });
export const WeatherIcon43D = weather({ light: 'day', fall: 'sleet', strength: 3 });
export const WeatherIcon43N = weather({ light: 'night', fall: 'sleet', strength: 3 });
export const WeatherIcon43M = weather({ light: 'twilight', fall: 'sleet', strength: 3 });
export const WeatherIcon44D = weather({ light: 'day', fall: 'snow', strength: 1 });
export const WeatherIcon44N = weather({ light: 'night', fall: 'snow', strength: 1 });
export const WeatherIcon44M = weather({ light: 'twilight', fall: 'snow', strength: 1 });
export const WeatherIcon45D = weather({ light: 'day', fall: 'snow', strength: 3 });
export const WeatherIcon45N = weather({ light: 'night', fall: 'snow', strength: 3 });
export const WeatherIcon45M = weather({ light: 'twilight', fall: 'snow', strength: 3 });
export const WeatherIcon46 = weather({ fall: 'rain', strength: 1 });
export const WeatherIcon47 = weather({ fall: 'sleet', strength: 1 });
export const WeatherIcon48 = weather({ fall: 'sleet', strength: 3 });
export const WeatherIcon49 = weather({ fall: 'snow', strength: 1 });
export const WeatherIcon50 = weather({ fall: 'snow', strength: 3 });
