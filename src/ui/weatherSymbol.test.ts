import { expect, test } from 'vitest';
import { weatherPictures, weatherSymbol } from './weatherSymbol';

test('every code of the weather service has one picture', () => {
  const pictureOf = new Map(weatherPictures.map(({ code, icon }) => [code as string, icon]));
  expect(pictureOf.size).toBe(83);
  expect(pictureOf.get('clearsky_polartwilight')).toBe('WeatherIcon01M');
  expect(pictureOf.get('lightssleetshowersandthunder_night')).toBe('WeatherIcon26N');
  expect(pictureOf.get('lightsleetshowers_night')).toBe('WeatherIcon42N');
  expect(pictureOf.get('fog')).toBe('WeatherIcon15');
  expect(pictureOf.get('clearsky')).toBeUndefined();
  expect(weatherSymbol.LIGHTS_SLEET_SHOWERS_AND_THUNDER_DAY).toBe('lightssleetshowersandthunder_day');
});
