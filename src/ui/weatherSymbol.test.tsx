import { expect, test } from 'vitest';
import * as weatherIcons from '#/icons/weatherIcons';
import { weatherPictures, weatherSymbol } from './weatherSymbol';

const pictureOf = new Map<string, string>(weatherPictures.map(({ code, icon }) => [code, icon]));

// There is a picture for each of the weather service's 83 codes. If a code is lost, its picture remains.
test('each picture of the weather belongs to a code', () => {
  const withCode = [...pictureOf.values()];
  expect(Object.keys(weatherIcons).filter((picture) => !withCode.includes(picture))).toEqual([]);
  expect(pictureOf.size).toBe(83);
});

// The service has misspelled some of its codes: "lightssleet…" with a double "s".
test.each([
  ['fog, which looks the same all day', { name: 'FOG', code: 'fog', picture: 'WeatherIcon15' }],
  ['a clear sky by day', { name: 'CLEAR_SKY_DAY', code: 'clearsky_day', picture: 'WeatherIcon01D' }],
  [
    'a clear sky in polar twilight',
    { name: 'CLEAR_SKY_POLARTWILIGHT', code: 'clearsky_polartwilight', picture: 'WeatherIcon01M' },
  ],
  [
    'light sleet showers at night',
    { name: 'LIGHT_SLEET_SHOWERS_NIGHT', code: 'lightsleetshowers_night', picture: 'WeatherIcon42N' },
  ],
  [
    'light sleet showers and thunder at night',
    {
      name: 'LIGHTS_SLEET_SHOWERS_AND_THUNDER_NIGHT',
      code: 'lightssleetshowersandthunder_night',
      picture: 'WeatherIcon26N',
    },
  ],
] as const)('the app finds the code and the picture for %s', (_, { name, code, picture }) => {
  expect({ code: weatherSymbol[name], picture: pictureOf.get(code) }).toEqual({ code, picture });
});
