import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { drawHook } from '#/control/testing/drawHook';
import { openTestControls, type TestControls } from '#/control/testing/openTestControls';
import { appActions, getWeatherConditions } from '#/core/appSlice';
import { useWeatherConditions } from './useWeatherConditions';

const { api, user } = vi.hoisted(() => ({
  api: {
    getWeatherCondition: vi.fn<CloudApi['getWeatherCondition']>(),
    getAirQuality: vi.fn<CloudApi['getAirQuality']>(),
  },
  user: { answer: 'granted' },
}));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
vi.mock('#/platform/location', () => ({
  getLocationPermission: async () => 'prompt', // The app has to ask the user.
  requestLocationPermission: async () => user.answer,
  getPosition: async () => ({ latitude: 52.5163, longitude: 13.3777 }),
  PositionError: class extends Error {},
}));

describe('an update of the weather', () => {
  const forecast = {
    data: {
      instant: { details: { air_temperature: 7.4, temp_max: 9, temp_min: 2 } },
      next_6_hours: { summary: { symbol_code: 'rain' } },
      next_12_hours: { summary: { symbol_code: 'cloudy' } },
    },
  };
  const oldWeather = { airTemperature: 20, airQuality: { aqi: 10 } };
  const serviceIsDown = new Error('503');

  let home: TestControls;
  beforeEach(() => {
    vi.clearAllMocks();
    home = openTestControls();
    home.store.dispatch(appActions.setWeatherConditions(oldWeather));
    user.answer = 'granted';
    api.getWeatherCondition.mockResolvedValue(forecast);
    api.getAirQuality.mockResolvedValue({ aqi: 40 });
  });

  /** Returns whether the weather is now up to date. */
  const updateWeather = () => drawHook(home, useWeatherConditions).result.getCurrentWeatherCondition();
  const shownWeather = () => getWeatherConditions(home.store.getState());

  it('shows the weather of the next six hours, and the air quality', async () => {
    expect(await updateWeather()).toBe(true);
    expect(shownWeather()).toEqual({
      airTemperature: 7.4,
      maxTemp: 9,
      minTemp: 2,
      symbolCode: 'rain',
      airQuality: { aqi: 40 },
    });
  });

  it('sends only rounded coordinates', async () => {
    await updateWeather();

    expect(api.getWeatherCondition).toHaveBeenCalledExactlyOnceWith('52.52', '13.38');
    expect(api.getAirQuality).toHaveBeenCalledExactlyOnceWith('52.52', '13.38');
  });

  it('keeps the last air quality if only that fails', async () => {
    api.getAirQuality.mockRejectedValue(serviceIsDown);

    expect(await updateWeather()).toBe(false);
    expect(shownWeather()).toMatchObject({ airTemperature: 7.4, airQuality: { aqi: 10 } });
  });

  it('keeps the last weather if the service fails', async () => {
    api.getWeatherCondition.mockRejectedValue(serviceIsDown);

    expect(await updateWeather()).toBe(false);
    expect(api.getWeatherCondition).toHaveBeenCalledOnce(); // The app doesn't try again.
    expect(shownWeather()).toEqual(oldWeather);
  });

  it('keeps the last weather if the user denies access to the location', async () => {
    user.answer = 'denied';

    expect(await updateWeather()).toBe(false);
    expect(api.getWeatherCondition).not.toHaveBeenCalled();
    expect(shownWeather()).toEqual(oldWeather);
  });
});
