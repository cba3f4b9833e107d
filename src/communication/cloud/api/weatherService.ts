import { z } from 'zod';
import { encodeAsSegment } from '#/core/requests/requestPath';
import { askCloud } from './askCloud';

const summary = z
  .looseObject({ summary: z.looseObject({ symbol_code: z.string().optional() }).optional() })
  .optional();

const forecastSchema = z.looseObject({
  data: z.looseObject({
    instant: z
      .looseObject({
        details: z.looseObject({
          air_temperature: z.number().optional(),
          temp_max: z.number().optional(),
          temp_min: z.number().optional(),
        }),
      })
      .optional(),
    next_1_hours: summary,
    next_6_hours: summary,
    next_12_hours: summary,
  }),
});
export type WeatherForecast = z.infer<typeof forecastSchema>;

const ask = (token: string, path: string, position: string[]) =>
  askCloud(
    token,
    'GET',
    `/weather-service/forecast/hourly/${path}${position.map(encodeAsSegment).join('/')}`,
  );

/** The weather at a place, named by decimal texts. */
export const WeatherService = {
  async getWeatherCondition(token: string, latitude: string, longitude: string): Promise<WeatherForecast> {
    return forecastSchema.parse(await ask(token, '', [latitude, longitude]));
  },
  getAirQuality: (token: string, latitude: string, longitude: string): Promise<unknown> =>
    ask(token, 'airquality/geo/', [latitude, longitude]),
};
