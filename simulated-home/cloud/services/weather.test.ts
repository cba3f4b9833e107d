import { beforeAll, describe, expect, it } from 'vitest';
import { forecast, sunTimes } from './weather.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

const berlin = { latitude: 52.52, longitude: 13.41 };
const sydney = { latitude: -33.87, longitude: 151.21 };
const tromso = { latitude: 69.65, longitude: 18.96 };

it.each([
  [
    'in Berlin in June',
    { place: berlin, now: '2026-06-21T10:00Z', sunrise: '2026-06-21T02:43Z', sunset: '2026-06-21T19:33Z' },
  ],
  [
    'in Berlin in December',
    { place: berlin, now: '2026-12-21T10:00Z', sunrise: '2026-12-21T07:15Z', sunset: '2026-12-21T14:54Z' },
  ],
  [
    'in Sydney, where it is already the next day',
    { place: sydney, now: '2026-06-20T23:00Z', sunrise: '2026-06-20T21:00Z', sunset: '2026-06-21T06:54Z' },
  ],
])('sunrise and sunset are right to the minute %s', (_where, { place, now, sunrise, sunset }) => {
  const sun = sunTimes(place, Date.parse(now))!;

  expect(Math.abs(sun.sunrise - Date.parse(sunrise))).toBeLessThan(MINUTE);
  expect(Math.abs(sun.sunset - Date.parse(sunset))).toBeLessThan(MINUTE);
});

it.each([
  ['polar day', '2026-06-21T12:00Z'],
  ['polar night', '2026-12-21T12:00Z'],
])('a %s has no sunrise, and the forecast shows none', (_what, now) => {
  expect(sunTimes(tromso, Date.parse(now))).toBeNull();
  expect(forecast(tromso, Date.parse(now)).sun).toBeNull();
});

describe('the made-up weather in Berlin, all year round', () => {
  let forecasts: ReturnType<typeof forecastYear>;
  beforeAll(() => {
    forecasts = forecastYear();
  });

  it('has plausible temperatures', () => {
    const isPlausible = ({ temperature, coldest, warmest }: (typeof forecasts)[number]) =>
      -20 < coldest && coldest <= temperature && temperature <= warmest && warmest < 38;

    expect(forecasts.filter((forecast) => !isPlausible(forecast))).toEqual([]);
  });

  it('shows the sun by day and the moon at night', () => {
    // Between these times in UTC, it is always light or always dark in Berlin, in summer and winter.
    const byDay = forecasts.filter(({ hour }) => hour >= 9 && hour < 14).map(({ symbol }) => symbol);
    const atNight = forecasts.filter(({ hour }) => hour >= 23 || hour < 1).map(({ symbol }) => symbol);

    expect(byDay).toContainEqual(expect.stringMatching(/_day$/));
    expect(byDay).not.toContainEqual(expect.stringMatching(/_night$/));
    expect(atNight).toContainEqual(expect.stringMatching(/_night$/));
    expect(atNight).not.toContainEqual(expect.stringMatching(/_day$/));
  });

  it('has snow, but not above 3 °C', () => {
    const snow = forecasts.filter(({ symbol }) => symbol.includes('snow'));

    expect(snow).not.toEqual([]);
    expect(snow.filter(({ temperature }) => temperature > 3)).toEqual([]);
  });
});

/** Returns a forecast for every 11 hours of a year, so that all times of day and all seasons occur. */
function forecastYear() {
  const forecasts = [];
  for (let time = Date.UTC(2026, 0, 1); time < Date.UTC(2027, 0, 1); time += 11 * HOUR) {
    const { instant, next_1_hours } = forecast(berlin, time).data;
    forecasts.push({
      time: new Date(time).toISOString(),
      hour: new Date(time).getUTCHours(),
      temperature: instant.details.air_temperature,
      coldest: instant.details.temp_min,
      warmest: instant.details.temp_max,
      symbol: next_1_hours.summary.symbol_code,
    });
  }
  return forecasts;
}
