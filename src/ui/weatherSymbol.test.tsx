import { expect, test } from 'vitest';
import * as weatherIcons from '#/icons/weatherIcons';
import { weatherPictures, weatherSymbol } from './weatherSymbol';

const pictures = Object.fromEntries(weatherPictures.map(({ code, icon }) => [code, icon]));

test('each picture of the weather belongs to one code', () => {
  expect(Object.values(pictures).sort()).toEqual(Object.keys(weatherIcons).sort());
});

test('the codes have the right pictures', () => {
  expect(pictures).toMatchObject({
    fog: 'WeatherIcon15',
    clearsky_day: 'WeatherIcon01D',
    clearsky_polartwilight: 'WeatherIcon01M',
    lightsleetshowers_night: 'WeatherIcon42N',
    lightssleetshowersandthunder_night: 'WeatherIcon26N',
  });
});

test('the names of codes are spelled like the codes, with the mistakes of the weather service', () => {
  expect(weatherSymbol).toMatchObject({
    FOG: 'fog',
    CLEAR_SKY_DAY: 'clearsky_day',
    CLEAR_SKY_POLARTWILIGHT: 'clearsky_polartwilight',
    LIGHT_SLEET_SHOWERS_NIGHT: 'lightsleetshowers_night',
    LIGHTS_SLEET_SHOWERS_AND_THUNDER_NIGHT: 'lightssleetshowersandthunder_night', // a double "s" after "light"
  });
});
