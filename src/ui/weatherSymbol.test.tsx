import { expect, test } from 'vitest';
import * as weatherIcons from '#/icons/weatherIcons';
import { weatherPictures, weatherSymbol } from './weatherSymbol';

const pictures = Object.fromEntries(weatherPictures.map(({ code, icon }) => [code, icon]));

test('each picture of the weather belongs to one code', () => {
  expect(Object.values(pictures).sort()).toEqual(Object.keys(weatherIcons).sort());
});

// The codes are those of the weather service, with its spelling mistakes.
test.each([
  { name: 'FOG', code: 'fog', picture: 'WeatherIcon15' },
  { name: 'CLEAR_SKY_DAY', code: 'clearsky_day', picture: 'WeatherIcon01D' },
  { name: 'CLEAR_SKY_POLARTWILIGHT', code: 'clearsky_polartwilight', picture: 'WeatherIcon01M' },
  { name: 'LIGHT_SLEET_SHOWERS_NIGHT', code: 'lightsleetshowers_night', picture: 'WeatherIcon42N' },
  {
    name: 'LIGHTS_SLEET_SHOWERS_AND_THUNDER_NIGHT',
    code: 'lightssleetshowersandthunder_night', // a double "s" after "light"
    picture: 'WeatherIcon26N',
  },
] as const)('the weather $name has the code $code and the picture $picture', ({ name, code, picture }) => {
  expect(weatherSymbol[name]).toBe(code);
  expect(pictures[code]).toBe(picture);
});
