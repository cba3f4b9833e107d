import { expect, test } from 'vitest';
import { weatherPictures, weatherSymbol } from './weatherSymbol';

const pictureOf = new Map<string, string>(weatherPictures.map(({ code, icon }) => [code, icon]));

test('each of the weather service’s 83 codes has a picture', () => {
  expect(pictureOf.size).toBe(83);
});

// The service has misspelled some of its codes: "lightssleet…" with a double "s".
test.each([
  ['fog looks the same all day', { code: 'fog', picture: 'WeatherIcon15' }],
  [
    'a clear sky has its own look in polar twilight',
    { code: 'clearsky_polartwilight', picture: 'WeatherIcon01M' },
  ],
  ['light sleet showers at night', { code: 'lightsleetshowers_night', picture: 'WeatherIcon42N' }],
  [
    'light sleet showers and thunder at night',
    { code: 'lightssleetshowersandthunder_night', picture: 'WeatherIcon26N' },
  ],
])('the picture fits the weather and the time of day: %s', (_, { code, picture }) => {
  expect(pictureOf.get(code)).toBe(picture);
});

test('a clear sky without a time of day has no picture, because it isn’t a code', () => {
  expect(pictureOf.has('clearsky')).toBe(false);
});

test('the app finds a code by its name, with the service’s spelling', () => {
  expect(weatherSymbol.LIGHTS_SLEET_SHOWERS_AND_THUNDER_DAY).toBe('lightssleetshowersandthunder_day');
});
