import { expect, test } from 'vitest';
import { getAirQuality } from './airQualityLevels';
import { getAirQualityBand, readOutdoorAir } from './outdoorAir';

test('the air quality level of a group depends on the mean of its members', () => {
  const means = [undefined, 0, 35, 36, 75, 76, 115, 116];
  expect(means.map(getAirQuality)).toEqual([0, 0, 0, 1, 1, 2, 2, 3]);
});

test.each([
  [0, 'good'],
  [50, 'good'],
  [50.5, 'moderate'],
  [101, 'unhealty_for_sensitive_groups'],
  [200, 'unhealthy'],
  [300, 'very_unhealthy'],
  [301, 'hazardous'],
])('an air quality index of %d is "%s"', (aqi, band) => {
  expect(getAirQualityBand(aqi)).toBe(band);
});

test('outdoor air values that are missing or invalid are left out', () => {
  const unit = 'µg/m³';
  const answer = {
    aqi: '42',
    region: [{ city: 'Hanover' }],
    PM2: { measure_value: 12.34, unit },
    CO: { measure_value: '7' },
    O3: { measure_value: null, unit },
    NO2: 5,
  };
  expect(readOutdoorAir(answer)).toEqual({
    aqi: 42,
    region: [{ city: 'Hanover' }],
    PM2: { value: 12.3, unit },
    CO: { value: 7, unit: '' },
  });
  for (const nothing of [undefined, null, 'down', []]) {
    expect(readOutdoorAir(nothing)).toEqual({ region: [] });
  }
});
