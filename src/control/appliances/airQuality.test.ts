/*
 * Checks how a purifier's mean becomes a level from 0 to 3, how the outdoor index becomes a named
 * band, and how a raw weather answer is read. The tables use values on and just above the limits.
 */
import { describe, expect, it } from 'vitest';
import { getAirQuality } from './airQualityLevels';
import { getAirQualityBand, readOutdoorAir } from './outdoorAir';

// A limit belongs to the lower level: 35 exceeds none of them, 36 exceeds one.
it.each([
  { mean: undefined, level: 0 },
  { mean: 0, level: 0 },
  { mean: 35, level: 0 },
  { mean: 36, level: 1 },
  { mean: 75, level: 1 },
  { mean: 76, level: 2 },
  { mean: 115, level: 2 },
  { mean: 116, level: 3 },
])('purifiers that measure a mean of $mean µg/m³ have the air quality level $level', ({ mean, level }) => {
  expect(getAirQuality(mean)).toBe(level);
});

describe('outdoors', () => {
  it.each([
    { index: 0, band: 'good' },
    { index: 50, band: 'good' },
    { index: 50.5, band: 'moderate' },
    { index: 101, band: 'unhealty_for_sensitive_groups' },
    { index: 200, band: 'unhealthy' },
    { index: 300, band: 'very_unhealthy' },
    { index: 301, band: 'hazardous' },
  ])('an air quality index of $index is $band', ({ index, band }) => {
    expect(getAirQualityBand(index)).toBe(band);
  });

  it('missing and invalid values are left out', () => {
    // PM2 is rounded to one decimal and the text '7' becomes a number. O3 has no value and NO2 is
    // no object, so both are dropped.
    const unit = 'µg/m³';
    const response = {
      aqi: '42',
      region: [{ city: 'Hanover' }],
      PM2: { measure_value: 12.34, unit },
      CO: { measure_value: '7' },
      O3: { measure_value: null, unit },
      NO2: 5,
    };
    expect(readOutdoorAir(response)).toEqual({
      aqi: 42,
      region: [{ city: 'Hanover' }],
      PM2: { value: 12.3, unit },
      CO: { value: 7, unit: '' },
    });
  });

  it.each([undefined, null, 'down', []])('the response %j has no values', (response) => {
    expect(readOutdoorAir(response)).toEqual({ region: [] });
  });
});
