import { beforeEach, expect, test, vi } from 'vitest';
import { appActions, appSlice, getWeatherConditions } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { useWeatherConditions } from './useWeatherConditions';

const { api, phone } = vi.hoisted(() => ({
  api: { getWeatherCondition: vi.fn(), getAirQuality: vi.fn(async () => ({ aqi: 40 })) },
  phone: { permission: 'granted' },
}));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
vi.mock('#/platform/location', () => ({
  getLocationPermission: async () => 'prompt',
  requestLocationPermission: async () => phone.permission,
  getPosition: async () => ({ latitude: 52.5163, longitude: 13.3777 }),
  PositionError: class extends Error {},
}));

let store: ReturnType<typeof createStore>;
const createStore = () => createTestStore([appSlice]);
beforeEach(() => {
  vi.clearAllMocks();
  store = createStore();
});

type UpdateWeather = () => Promise<boolean>;
const HookHost = ({ onRender }: { onRender(updateWeather: UpdateWeather): void }) => {
  onRender(useWeatherConditions().getCurrentWeatherCondition);
  return null;
};
const updateWeather = async () =>
  (await new Promise<UpdateWeather>((resolve) => renderInKit(<HookHost onRender={resolve} />)))();

test('shows the weather of the next hours, and sends only rounded coordinates', async () => {
  const details = { air_temperature: 7.4, temp_max: 9, temp_min: 2 };
  const next = (symbol_code: string) => ({ summary: { symbol_code } });
  api.getWeatherCondition.mockResolvedValue({
    data: { instant: { details }, next_6_hours: next('rain'), next_12_hours: next('cloudy') },
  });
  expect(await updateWeather()).toBe(true);
  expect(api.getWeatherCondition).toHaveBeenCalledWith('52.52', '13.38');
  expect(api.getAirQuality).toHaveBeenCalledWith('52.52', '13.38');
  const weather = { airTemperature: 7.4, maxTemp: 9, minTemp: 2, symbolCode: 'rain' };
  expect(getWeatherConditions(store.getState())).toEqual({ ...weather, airQuality: { aqi: 40 } });

  api.getAirQuality.mockRejectedValueOnce(new Error('503'));
  details.air_temperature = 8;
  expect(await updateWeather()).toBe(false);
  expect(getWeatherConditions(store.getState())).toMatchObject({
    airTemperature: 8,
    airQuality: { aqi: 40 },
  });
});

test.each([
  ['the user denies the location', 'denied'],
  ['the service fails', 'granted'],
])('keeps the last weather when %s', async (_why, permission) => {
  phone.permission = permission;
  api.getWeatherCondition.mockRejectedValue(new Error('503'));
  const weather = { airTemperature: 7.4 };
  store.dispatch(appActions.setWeatherConditions(weather));
  expect(await updateWeather()).toBe(false);
  expect(api.getWeatherCondition).toHaveBeenCalledTimes(permission === 'granted' ? 1 : 0);
  expect(getWeatherConditions(store.getState())).toEqual(weather);
});
