import { beforeEach, describe, expect, it, vi } from 'vitest';
import { appActions, appSlice, getWeatherConditions } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { useWeatherConditions } from './useWeatherConditions';

const { api, phone } = vi.hoisted(() => ({
  api: { getWeatherCondition: vi.fn(), getAirQuality: vi.fn() },
  phone: { locationPermission: 'granted' },
}));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
vi.mock('#/platform/location', () => ({
  getLocationPermission: async () => 'prompt',
  requestLocationPermission: async () => phone.locationPermission,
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
  const serviceIsDown = new Error('503');

  let store: ReturnType<typeof createStore>;
  const createStore = () => createTestStore([appSlice]);
  let updateWeather: () => Promise<boolean>;
  const shownWeather = () => getWeatherConditions(store.getState());

  beforeEach(() => {
    vi.clearAllMocks();
    store = createStore();
    phone.locationPermission = 'granted';
    api.getWeatherCondition.mockResolvedValue(forecast);
    api.getAirQuality.mockResolvedValue({ aqi: 40 });
    updateWeather = renderHook(useWeatherConditions).getCurrentWeatherCondition;
  });

  it('shows the weather of the next six hours, and the air quality', async () => {
    const isUpToDate = await updateWeather();

    expect(isUpToDate).toBe(true);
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
    store.dispatch(appActions.setWeatherConditions({ airTemperature: 20, airQuality: { aqi: 10 } }));
    api.getAirQuality.mockRejectedValue(serviceIsDown);

    const isUpToDate = await updateWeather();

    expect(isUpToDate).toBe(false);
    expect(shownWeather()).toMatchObject({ airTemperature: 7.4, airQuality: { aqi: 10 } });
  });

  it('keeps the last weather if the service fails', async () => {
    store.dispatch(appActions.setWeatherConditions({ airTemperature: 20 }));
    api.getWeatherCondition.mockRejectedValue(serviceIsDown);

    const isUpToDate = await updateWeather();

    expect(isUpToDate).toBe(false);
    expect(api.getWeatherCondition).toHaveBeenCalledOnce();
    expect(shownWeather()).toEqual({ airTemperature: 20 });
  });

  it('keeps the last weather if the user denies access to the location', async () => {
    store.dispatch(appActions.setWeatherConditions({ airTemperature: 20 }));
    phone.locationPermission = 'denied';

    const isUpToDate = await updateWeather();

    expect(isUpToDate).toBe(false);
    expect(api.getWeatherCondition).not.toHaveBeenCalled();
    expect(shownWeather()).toEqual({ airTemperature: 20 });
  });
});

/** Returns what the hook returns in a component. */
function renderHook<Result>(useHook: () => Result): Result {
  let result!: Result;
  renderInKit(<Component onRender={() => (result = useHook())} />);
  return result;
}

function Component({ onRender }: { onRender(): void }) {
  onRender();
  return null;
}
