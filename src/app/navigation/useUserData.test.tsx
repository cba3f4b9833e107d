import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { createDeferred } from '#/core/testing/createDeferred';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { useUserData } from './useUserData';

/*
 * `useUserData` requests what the home screen shows from outside the home: the weather. Once a minute, it checks whether
 * the weather has to be requested again, so each request may be up to a minute late.
 */

/** Requests the weather. Resolves with whether that has worked. */
const requestWeather = vi.hoisted(() => vi.fn<() => Promise<boolean>>());
vi.mock('#/screens/home/useWeatherConditions', () => ({
  useWeatherConditions: () => ({ getCurrentWeatherCondition: requestWeather }),
}));

const passMinutes = (minutes: number) => vi.advanceTimersByTimeAsync(minutes * 60_000);

beforeEach(() => {
  requestWeather.mockReset().mockResolvedValue(true);
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Opens the app for a user who is logged in and online. This requests the weather for the first time. */
async function openApp(): Promise<void> {
  const store = createTestStore([accountSlice, appSlice, wifiSlice]);
  store.dispatch(accountActions.setAccountToken('token'));
  store.dispatch(accountActions.updateProfile({ isConfirmedEmail: true }));
  store.dispatch(wifiActions.setNetState({ isConnected: true, isInternetReachable: true }));
  renderInKit(
    <Provider store={store}>
      <Page />
    </Provider>,
  );
  await passMinutes(0);
  expect(requestWeather).toHaveBeenCalledTimes(1);
}

test('the weather is requested again after an hour', async () => {
  await openApp();

  await passMinutes(59);
  expect(requestWeather).toHaveBeenCalledTimes(1);

  await passMinutes(2);
  expect(requestWeather).toHaveBeenCalledTimes(2);
});

test('the weather is requested again after the computer was asleep for an hour', async () => {
  await openApp();

  vi.setSystemTime(Date.now() + 60 * 60_000);
  await passMinutes(1);

  expect(requestWeather).toHaveBeenCalledTimes(2);
});

test('a failed request is repeated after five minutes', async () => {
  requestWeather.mockResolvedValueOnce(false);
  await openApp();

  await passMinutes(4);
  expect(requestWeather).toHaveBeenCalledTimes(1);

  await passMinutes(2);
  expect(requestWeather).toHaveBeenCalledTimes(2);
});

test('a hidden page requests the weather only once it is visible again', async () => {
  await openApp();
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');

  await passMinutes(90);
  expect(requestWeather).toHaveBeenCalledTimes(1);

  visibility.mockReturnValue('visible');
  document.dispatchEvent(new Event('visibilitychange'));
  expect(requestWeather).toHaveBeenCalledTimes(2);
});

test('a request that takes hours is followed by another one only after it has ended', async () => {
  const slowRequest = createDeferred<boolean>(); // waits until the user lets the app use the phone's location
  requestWeather.mockReturnValueOnce(slowRequest.promise);
  await openApp();

  await passMinutes(180);
  expect(requestWeather).toHaveBeenCalledTimes(1);

  slowRequest.resolve(true);
  await passMinutes(1);
  expect(requestWeather).toHaveBeenCalledTimes(2);
});

function Page() {
  useUserData();
  return null;
}
