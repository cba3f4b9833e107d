/*
 * Composes weather icons from a few shared shapes: a light in the sky, clouds, drops, flakes and a
 * bolt. `drawPrecipitation` looks up the cloud's colour and the number of drops for a strength,
 * then the positions for that number; both `steady` and `showers` build on it. `showers` also goes
 * through `inEachLight`, which turns one drawing function into three pictures, for day, night and
 * twilight. Later shapes are painted over earlier ones, so the order within the arrays decides
 * what is in front.
 */
import { picture } from './drawing/Drawing';
import { FIXED_COLORS } from './drawing/fixedColors';
import { circle } from './drawing/paths';
import { area, line, type Paint, place, type Shape } from './drawing/shapes';

/** The light in the sky: the sun by day, the moon by night, and the sun half below the horizon in polar twilight. */
type Light = 'day' | 'night' | 'twilight';
type Precipitation = 'rain' | 'sleet' | 'snow';
type Strength = 'light' | 'normal' | 'heavy';
type Air = 'calm' | 'thunder';

const SIZE = 40;

/**
 * In degrees, clockwise from the top, so 90 points to the right and 180 down.
 */
type Angles = readonly number[];
const ALL_ROUND: Angles = [0, 45, 90, 135, 180, 225, 270, 315];
/** The angles of the sun's rays next to a cloud, without partly covered rays, which would look like dirt. */
const BESIDE_SMALL_CLOUD: Angles = [0, 45, 225, 270, 315];
/**
 * Only the rays from the top round to the right are left, since the cloud covers the lower left of
 * the light.
 */
const BESIDE_CLOUD: Angles = [0, 45, 90];

/**
 * Draws one stroke per angle, from radius `from` to radius `to` around the centre at 20, 20. All
 * strokes are joined into one path and so form a single shape. For the radii 12 and 15.5, the
 * angle 90 gives "M32.00 20.00L35.50 20.00".
 */
const rays = (from: number, to: number, angles: Angles, paint: Paint): Shape => {
  const point = (radius: number, degrees: number) => {
    const angle = (degrees * Math.PI) / 180;
    return `${(20 + radius * Math.sin(angle)).toFixed(2)} ${(20 - radius * Math.cos(angle)).toFixed(2)}`;
  };
  return line(angles.map((angle) => `M${point(from, angle)}L${point(to, angle)}`).join(''), paint);
};

/**
 * A light is given the angles of the rays that no cloud hides. The moon has no rays and ignores
 * them.
 */
const LIGHTS: Record<Light, (visibleRays: Angles) => Shape[]> = {
  day: (visibleRays) => [
    area(circle(20, 20, 8), FIXED_COLORS.sun, FIXED_COLORS.amber),
    rays(12, 15.5, visibleRays, FIXED_COLORS.amber),
  ],
  night: () => [area('M9 23.5A12.5 12.5 0 1 0 23 8.5a10 10 0 0 1-14 15Z', '#FFE9A8', FIXED_COLORS.violet)],
  // Only rays within 45° of the top are kept: `ALL_ROUND` leaves 0, 45 and 315. The angle 180
  // occurs only in `ALL_ROUND`, so it also serves as the sign that the sun stands alone, and only
  // then is the second, shorter line drawn below the horizon.
  twilight: (visibleRays) => [
    area('M10 24a10 10 0 0 1 20 0Z', FIXED_COLORS.coral, FIXED_COLORS.violet),
    line(visibleRays.includes(180) ? 'M4 24h32M12 30h16' : 'M4 24h32', FIXED_COLORS.violet),
    rays(
      14,
      17.5,
      visibleRays.filter((angle) => angle <= 45 || angle >= 315),
      FIXED_COLORS.violet,
    ),
  ],
};

const CLOUD = 'M11 27a7 7 0 0 1-.7-13.95A10 10 0 0 1 29.2 12.1A7.6 7.6 0 0 1 29.5 27Z';
const cloud = (paint: Paint = FIXED_COLORS.paper) => area(CLOUD, paint, FIXED_COLORS.slate);

/**
 * Like `flake`, this is centred on its x and y, so both can use the same positions.
 */
const drop = (x: number, y: number) => line(`M${x + 0.8} ${y - 2.2}l-1.6 4.4`, FIXED_COLORS.blue);
const flake = (x: number, y: number): Shape =>
  line(
    `M${x - 2.4} ${y}h4.8M${x - 1.2} ${y - 2.1}l2.4 4.2M${x + 1.2} ${y - 2.1}l-2.4 4.2`,
    FIXED_COLORS.blue,
    1.3,
  );

/** The positions of drops and flakes, by their number. */
type Places = Record<number, readonly (readonly [x: number, y: number])[]>;
/**
 * The calm counts in `STRENGTHS` are 1, 2, 3 and 5, which is why 4 has no entry. A new count there
 * needs its positions here.
 */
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
/**
 * The middle stays free for the bolt, which takes up x from 13 to 23.
 */
const BESIDE_BOLT: Places = {
  1: [RIGHT],
  2: [LEFT, RIGHT],
  3: [LEFT, RIGHT, [24.5, 34.5]],
  4: [LEFT, RIGHT, [24.5, 34.5], [10.5, 34.5]],
};
const PLACES: Record<Air, Places> = { calm: UNDER_CLOUD, thunder: BESIDE_BOLT };

/**
 * The colour of the cloud, and the number of drops or flakes. Heavier rain or snow has a darker cloud. Sleet has at
 * least one drop and one flake.
 */
const STRENGTHS: Record<Strength, { cloud: Paint } & Record<Air, Record<Precipitation, number>>> = {
  light: {
    cloud: FIXED_COLORS.paper,
    calm: { rain: 1, sleet: 2, snow: 1 },
    thunder: { rain: 1, sleet: 2, snow: 1 },
  },
  normal: {
    cloud: FIXED_COLORS.mist,
    calm: { rain: 3, sleet: 3, snow: 3 },
    thunder: { rain: 2, sleet: 3, snow: 2 },
  },
  heavy: {
    cloud: '#9EA9B9',
    calm: { rain: 5, sleet: 5, snow: 5 },
    thunder: { rain: 4, sleet: 4, snow: 4 },
  },
};

const BOLT = area('M19 18l-6 9h4.5l-2 8 7.5-10.5H18l3-6.5Z', FIXED_COLORS.sun, FIXED_COLORS.amber, 1.5);

function drawPrecipitation(precipitation: Precipitation, strength: Strength, air: Air): Shape[] {
  // The computed key picks the counts for calm air or thunder from the same entry that holds the
  // cloud's colour.
  const { cloud: paint, [air]: counts } = STRENGTHS[strength];
  // The count must have an entry in `PLACES[air]`: `Places` accepts any number as a key, so the
  // type check doesn't notice a missing one, and `map` would throw on undefined. Sleet alternates,
  // starting with a drop. With 5 positions, the indexes 1 and 3 become flakes, which makes 3 drops
  // and 2 flakes.
  const drops = PLACES[air][counts[precipitation]]!.map(([x, y], index) =>
    precipitation === 'snow' || (precipitation === 'sleet' && index % 2 === 1) ? flake(x, y) : drop(x, y),
  );
  // The bolt comes last so that the cloud doesn't cover its upper end.
  return [...place([cloud(paint)], 0.5, 0.5, 0.86), ...drops, ...(air === 'thunder' ? [BOLT] : [])];
}

/**
 * Unlike `showers`, this returns a single picture, without a light beside the cloud. With the
 * defaults, `steady('rain')` has 3 drops under a cloud in `mist`.
 */
const steady = (precipitation: Precipitation, strength: Strength = 'normal', air: Air = 'calm') =>
  picture(() => place(drawPrecipitation(precipitation, strength, air), 2, 1), SIZE);

/**
 * The order of the result matters, because the exports below take it apart by position: the names
 * ending in D, N and M are day, night and twilight.
 */
const inEachLight = (draw: (light: Light) => Shape[]) => {
  const drawn = (light: Light) => picture(() => draw(light), SIZE);
  return [drawn('day'), drawn('night'), drawn('twilight')] as const;
};

/** Returns the icons of a shower, with the sun or moon next to the cloud. */
const showers = (precipitation: Precipitation, strength: Strength = 'normal', air: Air = 'calm') =>
  inEachLight((light) => [
    ...place(LIGHTS[light](BESIDE_CLOUD), 13, 0, 0.7),
    ...place(drawPrecipitation(precipitation, strength, air), -1, 2),
  ]);

/**
 * Without a cloud no ray is hidden, so the sun has all eight by day.
 */
export const [WeatherIcon01D, WeatherIcon01N, WeatherIcon01M] = inEachLight((light) =>
  LIGHTS[light](ALL_ROUND),
);
/** The sun or moon with a small cloud in front of it. */
export const [WeatherIcon02D, WeatherIcon02N, WeatherIcon02M] = inEachLight((light) => [
  ...place(LIGHTS[light](BESIDE_SMALL_CLOUD), 0, -1),
  ...place([cloud()], 15, 18, 0.55),
]);
/** The sun or moon, mostly behind a cloud. */
export const [WeatherIcon03D, WeatherIcon03N, WeatherIcon03M] = inEachLight((light) => [
  ...place(LIGHTS[light](BESIDE_CLOUD), 10, -1, 0.8),
  ...place([cloud()], -1, 7),
]);
/**
 * The smaller, darker cloud is listed first, so the one in `paper` covers part of it.
 */
export const WeatherIcon04 = picture(
  () => [...place([cloud(FIXED_COLORS.mist)], 10, 1, 0.75), ...place([cloud()], -1, 6)],
  SIZE,
);
export const WeatherIcon15 = picture(
  () => [...place([cloud()], 0, -3), line('M7 29h26M12 34.5h16', FIXED_COLORS.slate)],
  SIZE,
);

export const [WeatherIcon05D, WeatherIcon05N, WeatherIcon05M] = showers('rain');
export const [WeatherIcon06D, WeatherIcon06N, WeatherIcon06M] = showers('rain', 'normal', 'thunder');
export const [WeatherIcon07D, WeatherIcon07N, WeatherIcon07M] = showers('sleet');
export const [WeatherIcon08D, WeatherIcon08N, WeatherIcon08M] = showers('snow');
export const [WeatherIcon20D, WeatherIcon20N, WeatherIcon20M] = showers('sleet', 'normal', 'thunder');
export const [WeatherIcon21D, WeatherIcon21N, WeatherIcon21M] = showers('snow', 'normal', 'thunder');
export const [WeatherIcon24D, WeatherIcon24N, WeatherIcon24M] = showers('rain', 'light', 'thunder');
/**
 * Heavy rain has 5 drops in calm air but 4 here, beside the bolt.
 */
export const [WeatherIcon25D, WeatherIcon25N, WeatherIcon25M] = showers('rain', 'heavy', 'thunder');
export const [WeatherIcon26D, WeatherIcon26N, WeatherIcon26M] = showers('sleet', 'light', 'thunder');
export const [WeatherIcon27D, WeatherIcon27N, WeatherIcon27M] = showers('sleet', 'heavy', 'thunder');
export const [WeatherIcon28D, WeatherIcon28N, WeatherIcon28M] = showers('snow', 'light', 'thunder');
export const [WeatherIcon29D, WeatherIcon29N, WeatherIcon29M] = showers('snow', 'heavy', 'thunder');
export const [WeatherIcon40D, WeatherIcon40N, WeatherIcon40M] = showers('rain', 'light');
export const [WeatherIcon41D, WeatherIcon41N, WeatherIcon41M] = showers('rain', 'heavy');
export const [WeatherIcon42D, WeatherIcon42N, WeatherIcon42M] = showers('sleet', 'light');
export const [WeatherIcon43D, WeatherIcon43N, WeatherIcon43M] = showers('sleet', 'heavy');
export const [WeatherIcon44D, WeatherIcon44N, WeatherIcon44M] = showers('snow', 'light');
export const [WeatherIcon45D, WeatherIcon45N, WeatherIcon45M] = showers('snow', 'heavy');

export const WeatherIcon09 = steady('rain');
export const WeatherIcon10 = steady('rain', 'heavy');
export const WeatherIcon11 = steady('rain', 'heavy', 'thunder');
export const WeatherIcon12 = steady('sleet');
export const WeatherIcon13 = steady('snow');
export const WeatherIcon14 = steady('snow', 'normal', 'thunder');
export const WeatherIcon22 = steady('rain', 'normal', 'thunder');
export const WeatherIcon23 = steady('sleet', 'normal', 'thunder');
export const WeatherIcon30 = steady('rain', 'light', 'thunder');
export const WeatherIcon31 = steady('sleet', 'light', 'thunder');
/**
 * The 4 positions around the bolt alternate, which gives 2 drops and 2 flakes.
 */
export const WeatherIcon32 = steady('sleet', 'heavy', 'thunder');
export const WeatherIcon33 = steady('snow', 'light', 'thunder');
export const WeatherIcon34 = steady('snow', 'heavy', 'thunder');
export const WeatherIcon46 = steady('rain', 'light');
export const WeatherIcon47 = steady('sleet', 'light');
export const WeatherIcon48 = steady('sleet', 'heavy');
export const WeatherIcon49 = steady('snow', 'light');
export const WeatherIcon50 = steady('snow', 'heavy');
