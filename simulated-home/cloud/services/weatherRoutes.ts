/*
 * Serves the hourly forecast and the air quality for a position in the URL. Both routes come from
 * one builder, which checks the position and passes it on with the time from cloud.now().
 */
import { z } from 'zod';
import type { Route } from '../../server/httpRouter.ts';
import { forAccount } from '../accounts/accounts.ts';
import type { Cloud } from '../cloud.ts';
import { parseBody } from '../parseBody.ts';
import { airQuality, forecast, type Position } from './weather.ts';

/**
 * Path parameters arrive as text, so they are coerced to numbers before the range check. Both
 * limits are inclusive.
 */
const Place = z.object({
  latitude: z.coerce.number().min(-90).max(90),
  longitude: z.coerce.number().min(-180).max(180),
});

const weatherRoute = (
  path: string,
  getWeather: (position: Position, time: number) => object,
): Route<Cloud> => ({
  method: 'GET',
  path: `/weather-service/forecast/hourly${path}/:latitude/:longitude`,
  handle: forAccount(({ params }, { cloud }) => ({
    json: getWeather(parseBody(Place, params), cloud.now()),
  })),
});

export const weatherRoutes = [weatherRoute('', forecast), weatherRoute('/airquality/geo', airQuality)];
