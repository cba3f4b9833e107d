import { useCallback } from 'react';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import type { WeatherForecast } from '#/communication/cloud/api/weatherService';
import { appActions, getWeatherConditions, type WeatherConditions } from '#/core/appSlice';
import { checkLocationPermission } from '#/core/connectivity';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getPosition, PositionError, requestLocationPermission } from '#/platform/location';

const TAG = 'useWeatherConditions';

/**
 * Keeps the weather at the phone's place in the store, and tells whether it is the present one. Without leave or
 * an answer the last one stays.
 */
export function useWeatherConditions() {
  const { getWeatherCondition, getAirQuality } = useApi();
  const getCurrentWeatherCondition = useCallback(async (): Promise<boolean> => {
    try {
      const isAllowed =
        (await checkLocationPermission()) === 'granted' || (await requestLocationPermission()) === 'granted';
      if (!isAllowed) return false;
      const { latitude, longitude } = await getPosition();
      const place = [toPlace(latitude), toPlace(longitude)] as const;
      // One after the other: the air has a service of its own, which may fail alone.
      keep(readForecast(await getWeatherCondition(...place)));
      keep({ airQuality: await getAirQuality(...place) });
      return true;
    } catch (error) {
      if (error instanceof PositionError) logger.log(TAG, error.code, error.message);
      else logger.log(TAG, 'error', describeFailure(error).message);
      return false;
    }
  }, [getWeatherCondition, getAirQuality]);
  return { getCurrentWeatherCondition };
}

const keep = (news: WeatherConditions) =>
  dispatch(appActions.setWeatherConditions({ ...getWeatherConditions(getState()), ...news }));

/** Near enough for the weather; the service need not know the house. */
const toPlace = (degrees: number) => String(Math.round(degrees * 100) / 100);

function readForecast({ data }: WeatherForecast): WeatherConditions {
  const { air_temperature, temp_max, temp_min } = data.instant?.details ?? {};
  const next = data.next_1_hours ?? data.next_6_hours ?? data.next_12_hours;
  return {
    airTemperature: air_temperature,
    maxTemp: temp_max,
    minTemp: temp_min,
    symbolCode: next?.summary?.symbol_code,
  };
}
