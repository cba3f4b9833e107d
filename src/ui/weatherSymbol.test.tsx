import { expect, test } from 'vitest';
import * as weatherIcons from '#/icons/weatherIcons';
import { weatherPictures, weatherSymbol } from './weatherSymbol';

const pictureOf = new Map<string, string>(weatherPictures.map(({ code, icon }) => [code, icon]));

// Each of the weather service's 83 codes has a picture of its own. A picture without a code shows that a code is missing.
test('each picture of the weather belongs to a code', () => {
  const withCode = [...pictureOf.values()];
  expect(Object.keys(weatherIcons).filter((picture) => !withCode.includes(picture))).toEqual([]);
  expect(pictureOf.size).toBe(83);
});

test.each([
  { name: 'FOG', code: 'fog', picture: 'WeatherIcon15' },
  { name: 'CLEAR_SKY_DAY', code: 'clearsky_day', picture: 'WeatherIcon01D' },
  { name: 'CLEAR_SKY_POLARTWILIGHT', code: 'clearsky_polartwilight', picture: 'WeatherIcon01M' },
  { name: 'LIGHT_SLEET_SHOWERS_NIGHT', code: 'lightsleetshowers_night', picture: 'WeatherIcon42N' },
  // The service has misspelled some of its codes, such as this one with a double "s".
  {
    name: 'LIGHTS_SLEET_SHOWERS_AND_THUNDER_NIGHT',
    code: 'lightssleetshowersandthunder_night',
    picture: 'WeatherIcon26N',
  },
] as const)('the weather $name has the code $code and the picture $picture', ({ name, code, picture }) => {
  expect({ code: weatherSymbol[name], picture: pictureOf.get(code) }).toEqual({ code, picture });
});
