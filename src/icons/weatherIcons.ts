import { picture } from './Drawing';
import { OWN } from './ownColors';
import { circle } from './paths';
import { area, line, type Paint, place, type Shape } from './shapes';

/** What lights the sky: the sun by day, the moon by night, the sun under the horizon in polar twilight. */
type Light = 'day' | 'night' | 'twilight';
type Fall = 'rain' | 'sleet' | 'snow';
type Strength = 1 | 2 | 3;

const SIZE = 40;

const rays = (from: number, to: number, angles: readonly number[], paint: Paint): Shape => {
  const point = (radius: number, degrees: number) => {
    const angle = (degrees * Math.PI) / 180;
    return `${(20 + radius * Math.sin(angle)).toFixed(2)} ${(20 - radius * Math.cos(angle)).toFixed(2)}`;
  };
  return line(angles.map((angle) => `M${point(from, angle)}L${point(to, angle)}`).join(''), paint);
};

const LIGHTS: Record<Light, Shape[]> = {
  day: [
    area(circle(20, 20, 8), OWN.sun, OWN.amber),
    rays(12, 15.5, [0, 45, 90, 135, 180, 225, 270, 315], OWN.amber),
  ],
  night: [area('M9 23.5A12.5 12.5 0 1 0 23 8.5a10 10 0 0 1-14 15Z', '#FFE9A8', OWN.violet)],
  twilight: [
    area('M10 24a10 10 0 0 1 20 0Z', OWN.coral, OWN.violet),
    line('M4 24h32M12 30h16', OWN.violet),
    rays(14, 17, [-60, -20, 20, 60], OWN.violet),
  ],
};

const CLOUD = 'M11 27a7 7 0 0 1-.7-13.95A10 10 0 0 1 29.2 12.1A7.6 7.6 0 0 1 29.5 27Z';
const cloud = (paint: Paint = OWN.paper) => area(CLOUD, paint, OWN.slate);

const drop = (x: number, y: number) => line(`M${x} ${y}l-1.6 4.5`, OWN.blue, 2.2);
const flake = (x: number, y: number): Shape =>
  line(
    `M${x - 2.4} ${y + 2.2}h4.8M${x - 1.2} ${y + 0.1}l2.4 4.2M${x + 1.2} ${y + 0.1}l-2.4 4.2`,
    OWN.blue,
    1.3,
  );

type Places = Record<1 | 2 | 3 | 5, readonly (readonly [number, number])[]>;
const PLACES: Places = {
  1: [[20, 31]],
  2: [
    [15, 31],
    [25, 31],
  ],
  3: [
    [11.5, 31],
    [20, 31],
    [28.5, 31],
  ],
  5: [
    [11, 30],
    [20, 30],
    [29, 30],
    [15.5, 35.2],
    [24.5, 35.2],
  ],
};
const BESIDE_THE_BOLT: Places = {
  1: [[28.5, 31]],
  2: [
    [11, 31],
    [28.5, 31],
  ],
  3: [
    [11, 31],
    [27, 31],
    [33.5, 31],
  ],
  5: [
    [7, 30],
    [13.5, 30],
    [29.5, 30],
    [10.5, 35.2],
    [27, 35.2],
  ],
};
/** Sleet shows at least one drop and one flake. */
const COUNTS = { rain: [1, 3, 5], sleet: [2, 3, 5], snow: [1, 3, 5] } as const;

const fallen = (fall: Fall, strength: Strength, places: Places) =>
  places[COUNTS[fall][strength - 1]!].map(([x, y], index) =>
    fall === 'snow' || (fall === 'sleet' && index % 2 === 1) ? flake(x, y) : drop(x, y),
  );

const BOLT = area('M21.5 18l-6 9h4.5l-2 7.5 7.5-10H20.5l3-6.5Z', OWN.sun, OWN.amber, 1.5);

interface Weather {
  light?: Light;
  fall?: Fall;
  strength?: Strength;
  thunder?: boolean;
}

/** A shower leaves the sky's light in sight beside the cloud. */
/* @__NO_SIDE_EFFECTS__ */
const weather = ({ light, fall, strength = 2, thunder }: Weather) =>
  picture(() => {
    const shapes = [
      ...(light ? place(LIGHTS[light], 14, -3, 0.68) : []),
      cloud(strength === 3 || thunder ? OWN.mist : OWN.paper),
      ...(fall ? fallen(fall, strength, thunder ? BESIDE_THE_BOLT : PLACES) : []),
      ...(thunder ? [BOLT] : []),
    ];
    return place(shapes, 0, light ? 1 : -1);
  }, SIZE);

/* @__NO_SIDE_EFFECTS__ */
const clear = (light: Light) => picture(() => LIGHTS[light], SIZE);
/** The light in full, a small cloud before it. */
/* @__NO_SIDE_EFFECTS__ */
const fair = (light: Light) =>
  picture(() => [...place(LIGHTS[light], 0, -2), ...place([cloud()], 15, 18, 0.55)], SIZE);
/** More cloud than light. */
/* @__NO_SIDE_EFFECTS__ */
const partlyCloudy = (light: Light) =>
  picture(() => [...place(LIGHTS[light], 10, -1, 0.8), ...place([cloud()], -1, 7)], SIZE);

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
  () => [...place([cloud()], 0, -3), line('M8 29h24M12 34h20M6 34h1', OWN.slate)],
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
