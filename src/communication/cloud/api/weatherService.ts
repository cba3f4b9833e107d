/*
 * Requests the hourly forecast and the air quality of a place with the user's token. Both go
 * through one path builder, but only the forecast is validated: a malformed one rejects, while the
 * air quality reaches the caller unchecked.
 */
import { z } from 'zod';
import { maybe } from '#/core/maybe';
import { encodeAsSegment } from '#/core/requests/requestPath';
import { requestFromCloud } from './requestFromCloud';

const degrees = maybe(z.number());
const summary = maybe(z.looseObject({ summary: maybe(z.looseObject({ symbol_code: maybe(z.string()) })) }));

/**
 * Loose objects keep fields that are not listed here.
 */
const forecastSchema = z.looseObject({
  data: z.looseObject({
    instant: maybe(
      z.looseObject({
        details: z.looseObject({ air_temperature: degrees, temp_max: degrees, temp_min: degrees }),
      }),
    ),
    next_1_hours: summary,
    next_6_hours: summary,
    next_12_hours: summary,
  }),
});
export type WeatherForecast = z.infer<typeof forecastSchema>;

/**
 * The path must be empty or end in a slash, because the position follows directly:
 * "airquality/geo/" becomes "airquality/geo/52.5/13.4".
 */
const ask = (token: string, path: string, position: string[]) =>
  requestFromCloud(
    token,
    'GET',
    `/weather-service/forecast/hourly/${path}${position.map(encodeAsSegment).join('/')}`,
  );

/** Places are given by decimal coordinates in text form. */
export const WeatherService = {
  async getWeatherCondition(token: string, latitude: string, longitude: string): Promise<WeatherForecast> {
    return forecastSchema.parse(await ask(token, '', [latitude, longitude]));
  },
  getAirQuality: (token: string, latitude: string, longitude: string): Promise<unknown> =>
    ask(token, 'airquality/geo/', [latitude, longitude]),
};
