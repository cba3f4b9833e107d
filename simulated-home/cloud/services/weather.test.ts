import { describe, expect, it } from 'vitest';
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
])('a %s has no sunrise', (_what, now) => {
  expect(sunTimes(tromso, Date.parse(now))).toBeNull();
  expect(forecast(tromso, Date.parse(now)).sun).toBeNull();
});

describe('the weather in Berlin, all year round', () => {
  /** Every 11 hours, so that all times of day and all seasons occur. */
  const forecasts = Array.from({ length: (365 * 24) / 11 }, (_, index) => {
    const time = Date.parse('2026-01-01T01:30Z') + index * 11 * HOUR;
    const { instant, next_1_hours } = forecast(berlin, time).data;
    return {
      hour: new Date(time).getUTCHours(),
      temperatures: instant.details,
      symbol: next_1_hours.summary.symbol_code,
    };
  });

  it('has plausible temperatures', () => {
    for (const { temperatures } of forecasts) {
      expect(temperatures.temp_min).toBeGreaterThan(-20);
      expect(temperatures.temp_max).toBeLessThan(38);
      expect(temperatures.air_temperature).toBeGreaterThanOrEqual(temperatures.temp_min);
      expect(temperatures.air_temperature).toBeLessThanOrEqual(temperatures.temp_max);
    }
  });

  it('shows the sun by day and the moon at night', () => {
    for (const { hour, symbol } of forecasts) {
      if (hour === 23 || hour === 0) expect(symbol).not.toMatch(/_day$/);
      if (hour > 8 && hour < 14) expect(symbol).not.toMatch(/_night$/);
    }
  });

  it('has no snow above 3 °C', () => {
    for (const { temperatures, symbol } of forecasts)
      if (temperatures.air_temperature > 3) expect(symbol).not.toMatch(/snow/);
  });
});
