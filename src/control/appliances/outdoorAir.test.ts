/*
 * Checks the band on both sides of each limit, and how loosely typed cloud answers become
 * readings. Bad input must not throw: it costs a single field or, if the answer is no object,
 * everything but an empty region list.
 */
import { describe, expect, it } from 'vitest';
import { getAirQualityBand, readOutdoorAir } from './outdoorAir';

describe('outdoors,', () => {
  it.each([
    { index: 0, band: 'good' },
    { index: 50, band: 'good' },
    { index: 50.5, band: 'moderate' },
    { index: 100, band: 'moderate' },
    { index: 101, band: 'unhealty_for_sensitive_groups' }, // the key of its text is misspelt like this
    { index: 150, band: 'unhealty_for_sensitive_groups' },
    { index: 151, band: 'unhealthy' },
    { index: 200, band: 'unhealthy' },
    { index: 201, band: 'very_unhealthy' },
    { index: 300, band: 'very_unhealthy' },
    { index: 301, band: 'hazardous' },
  ])('an air quality index of $index is $band', ({ index, band }) => {
    // Limits are inclusive and the first fitting one wins: 50.5 is above 50 but not above 100, so
    // it is moderate, while 301 passes every limit and ends up hazardous.
    expect(getAirQualityBand(index)).toBe(band);
  });

  it('each value is read as a number with one decimal place', () => {
    const response = {
      aqi: '42',
      region: [{ city: 'Hanover' }],
      PM2: { measure_value: 12.34, unit: 'µg/m³' },
      CO: { measure_value: '7' },
    };
    expect(readOutdoorAir(response)).toEqual({
      aqi: 42,
      region: [{ city: 'Hanover' }],
      PM2: { value: 12.3, unit: 'µg/m³' },
      CO: { value: 7, unit: '' },
    });
  });

  it('invalid values are left out', () => {
    const response = {
      aqi: 42,
      O3: { measure_value: null, unit: 'µg/m³' },
      NO2: 5, // should be an object like O3
    };
    // The null is parsed as the text "null", which gives NaN and is rejected. `toEqual` treats the
    // resulting undefined fields as absent.
    expect(readOutdoorAir(response)).toEqual({ aqi: 42, region: [] });
  });

  it.each([undefined, null, 'down', []])('no values are read from the response %j', (response) => {
    expect(readOutdoorAir(response)).toEqual({ region: [] });
  });
});
