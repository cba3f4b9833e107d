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
 * Returns a function that fetches the weather at the phone's location and stores it. It resolves with true if the
 * weather is now up to date. Without permission or a response, the last weather is kept.
 */
export function useWeatherConditions() {
  const { getWeatherCondition, getAirQuality } = useApi();
  const getCurrentWeatherCondition = useCallback(async (): Promise<boolean> => {
    try {
      const isAllowed =
        (await checkLocationPermission()) === 'granted' || (await requestLocationPermission()) === 'granted';
      if (!isAllowed) return false;
      const { latitude, longitude } = await getPosition();
      const coordinates = [roundCoordinate(latitude), roundCoordinate(longitude)] as const;
      // Stores the forecast first, so that it isn't lost if the air quality service fails.
      updateWeather(readForecast(await getWeatherCondition(...coordinates)));
      updateWeather({ airQuality: await getAirQuality(...coordinates) });
      return true;
    } catch (error) {
      if (error instanceof PositionError) logger.log(TAG, error.code, error.message);
      else logger.log(TAG, 'error', describeFailure(error).message);
      return false;
    }
  }, [getWeatherCondition, getAirQuality]);
  return { getCurrentWeatherCondition };
}

const updateWeather = (changes: WeatherConditions) =>
  dispatch(appActions.setWeatherConditions({ ...getWeatherConditions(getState()), ...changes }));

/** Rounds a coordinate. This is precise enough for the weather, and doesn't reveal the user's house. */
const roundCoordinate = (degrees: number) => String(Math.round(degrees * 100) / 100);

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
