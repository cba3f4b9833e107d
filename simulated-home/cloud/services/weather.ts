import { getPosition, getTimes } from 'suncalc';

/** In degrees. North and east are positive. */
export interface Position {
  latitude: number;
  longitude: number;
}

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const RADIANS = Math.PI / 180;

/** Returns a pseudo-random number from 0 to 1 that is always the same for the same arguments. */
function seededRandom(...seeds: (string | number)[]): number {
  let hash = 2166136261;
  for (const sign of seeds.join('|')) hash = Math.imul(hash ^ sign.charCodeAt(0), 16777619);
  hash = Math.imul(hash ^ (hash >>> 15), 2246822519);
  return ((hash ^ (hash >>> 13)) >>> 0) / 2 ** 32;
}

/** Converts a time to days since noon UTC on 1 January 2000. */
const days2000 = (time: number) => time / DAY - 10957.5;

/** Returns the sun's angle north of the equator, in degrees. */
const declination = (time: number) => -23.44 * Math.cos((360 / 365.24) * (days2000(time) + 11) * RADIANS);

/** Returns the sun's altitude above the horizon, in degrees. */
const sunHeight = ({ latitude, longitude }: Position, time: number): number =>
  getPosition(new Date(time), latitude, longitude).altitude;

/** The altitude of the sun's centre at sunrise and sunset, when its upper edge is at the horizon. In degrees. */
const HORIZON = -0.35;

/** Returns the day's sunrise and sunset, or null if the sun stays up or down all day. */
export function sunTimes(
  { latitude, longitude }: Position,
  time: number,
): { sunrise: number; sunset: number } | null {
  const { sunrise, sunset } = getTimes(new Date(time), latitude, longitude);
  return sunrise && sunset && { sunrise: sunrise.getTime(), sunset: sunset.getTime() };
}

/** Symbols from clear to wet. Only the first `NIGHT_VERSIONS` of them have separate versions for day and night. */
const SKIES = ['clearsky', 'fair', 'partlycloudy', 'cloudy', 'cloudy', 'lightrain', 'rain'];
const SNOW: Record<string, string> = { lightrain: 'lightsnow', rain: 'snow' };
const NIGHT_VERSIONS = 3;

function climate(position: Position, time: number) {
  const { latitude } = position;
  const place = `${Math.round(latitude)} ${Math.round(position.longitude)}`;
  const cloudiness = seededRandom(place, Math.floor(time / DAY));
  // Land and sea are warmest about a month after the sun is highest.
  const season = declination(time - 30 * DAY) * latitude;
  const mean = 30 - Math.abs(latitude) * 0.38 + season * 0.0075 + (cloudiness - 0.5) * 6;
  const swing = 4 - cloudiness * 2;
  // The warmest hour is about two hours after noon.
  const temperature = mean + swing * (sunHeight(position, time - 2 * HOUR) / 45);
  const sky = Math.floor(cloudiness * SKIES.length);
  return { temperature, low: mean - swing, high: mean + swing, sky };
}

function symbol(position: Position, time: number): string {
  const { sky, temperature } = climate(position, time);
  const code = SKIES[sky]!;
  if (sky < NIGHT_VERSIONS) return `${code}_${sunHeight(position, time) > HORIZON ? 'day' : 'night'}`;
  return temperature < 0 ? (SNOW[code] ?? code) : code;
}

const tenth = (value: number) => Math.round(value * 10) / 10;

/** Always returns the same weather for the same place and time. */
export function forecast(position: Position, time: number) {
  const { temperature, low, high } = climate(position, time);
  const sun = sunTimes(position, time);
  const summary = (hours: number) => ({
    summary: { symbol_code: symbol(position, time + (hours / 2) * HOUR) },
  });
  return {
    time: new Date(time).toISOString(),
    sun: sun && {
      sunrise: new Date(sun.sunrise).toISOString(),
      sunset: new Date(sun.sunset).toISOString(),
    },
    data: {
      instant: {
        details: {
          air_temperature: tenth(temperature),
          temp_min: tenth(Math.min(low, temperature)),
          temp_max: tenth(Math.max(high, temperature)),
        },
      },
      next_1_hours: summary(1),
      next_6_hours: summary(6),
      next_12_hours: summary(12),
    },
  };
}

// biome-ignore format: a compact table
const CITIES: [name: string, latitude: number, longitude: number][] = [
  ['Amsterdam', 52.37, 4.9], ['Athens', 37.98, 23.73], ['Barcelona', 41.39, 2.17], ['Berlin', 52.52, 13.41],
  ['Brussels', 50.85, 4.35], ['Cologne', 50.94, 6.96], ['Copenhagen', 55.68, 12.57], ['Dublin', 53.35, -6.26],
  ['Frankfurt', 50.11, 8.68], ['Hamburg', 53.55, 9.99], ['Hanover', 52.37, 9.73], ['Helsinki', 60.17, 24.94],
  ['Leipzig', 51.34, 12.37], ['Lisbon', 38.72, -9.14], ['London', 51.51, -0.13], ['Madrid', 40.42, -3.7],
  ['Munich', 48.14, 11.58], ['New York', 40.71, -74.01], ['Oslo', 59.91, 10.75], ['Paris', 48.86, 2.35],
  ['Prague', 50.08, 14.44], ['Rome', 41.9, 12.5], ['San Francisco', 37.77, -122.42], ['Singapore', 1.35, 103.82],
  ['Stockholm', 59.33, 18.07], ['Stuttgart', 48.78, 9.18], ['Sydney', -33.87, 151.21], ['Tokyo', 35.68, 139.69],
  ['Vienna', 48.21, 16.37], ['Warsaw', 52.23, 21.01], ['Zurich', 47.37, 8.54],
];

function nearestCity({ latitude, longitude }: Position): string {
  const width = Math.cos(latitude * RADIANS);
  const distance = ([, north, east]: (typeof CITIES)[number]) => {
    const turn = Math.abs(east - longitude);
    return Math.hypot(north - latitude, Math.min(turn, 360 - turn) * width);
  };
  return CITIES.reduce((best, city) => (distance(city) < distance(best) ? city : best))[0];
}

/** Typical concentrations in µg/m³ on a day with an air quality index of 50. */
const TYPICAL_CONCENTRATIONS = { PM2: 12, PM10: 25, CO: 250, O3: 60, SO2: 4, NO2: 18 };

/** Returns the outdoor air quality: an index from 0 (clean) to about 500, and the concentrations of pollutants. */
export function airQuality(position: Position, time: number) {
  const city = nearestCity(position);
  const day = Math.floor(time / DAY);
  const aqi = Math.round(18 + 70 * seededRandom(city, day, 'air') ** 2);
  const measures = Object.entries(TYPICAL_CONCENTRATIONS).map(([name, typical]) => {
    const value = ((typical * aqi) / 50) * (0.8 + 0.4 * seededRandom(city, day, name));
    return [name, { measure_value: tenth(value), unit: 'µg/m³' }];
  });
  return { aqi, region: [{ city }], ...Object.fromEntries(measures) };
}
