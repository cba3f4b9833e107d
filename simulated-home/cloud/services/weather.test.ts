import { expect, test } from 'vitest';
import { forecast, sunTimes } from './weather.ts';

const berlin = { latitude: 52.52, longitude: 13.41 };
const MINUTE = 60_000;

// biome-ignore format: one place and day per row
test.each([
  ['Berlin in June', berlin, '2026-06-21T10:00Z', '2026-06-21T02:43Z', '2026-06-21T19:33Z'],
  ['Berlin in December', berlin, '2026-12-21T10:00Z', '2026-12-21T07:15Z', '2026-12-21T14:54Z'],
  ['Sydney, where the date is one day ahead', { latitude: -33.87, longitude: 151.21 }, '2026-06-20T23:00Z', '2026-06-20T21:00Z', '2026-06-21T06:54Z'],
])('sunrise and sunset are right in %s', (_, place, time, sunrise, sunset) => {
  const sun = sunTimes(place, Date.parse(time))!;
  expect(Math.abs(sun.sunrise - Date.parse(sunrise))).toBeLessThan(MINUTE);
  expect(Math.abs(sun.sunset - Date.parse(sunset))).toBeLessThan(MINUTE);
});

test.each(['2026-06-21T12:00Z', '2026-12-21T12:00Z'])('a polar day or night has no sunrise: %s', (time) => {
  const tromso = { latitude: 69.65, longitude: 18.96 };
  expect(sunTimes(tromso, Date.parse(time))).toBeNull();
  expect(forecast(tromso, Date.parse(time)).sun).toBeNull();
});

test('the weather in Berlin is plausible all year, by day and by night', () => {
  for (
    let time = Date.parse('2026-01-01T01:30Z');
    time < Date.parse('2027-01-01');
    time += 11 * 60 * MINUTE
  ) {
    const { instant, next_1_hours } = forecast(berlin, time).data;
    const { air_temperature, temp_min, temp_max } = instant.details;
    const code = next_1_hours.summary.symbol_code;
    const hour = new Date(time).getUTCHours();
    expect(temp_min).toBeGreaterThan(-20);
    expect(temp_max).toBeLessThan(38);
    expect(air_temperature).toBeGreaterThanOrEqual(temp_min);
    expect(air_temperature).toBeLessThanOrEqual(temp_max);
    if (hour === 23 || hour < 1) expect(code).not.toMatch(/_day$/);
    if (hour > 8 && hour < 14) expect(code).not.toMatch(/_night$/);
    if (air_temperature > 3) expect(code).not.toMatch(/snow/);
  }
});
