import { Provider } from 'react-redux';
import { expect, onTestFinished, test, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { useUserData } from './useUserData';

const requestWeather = vi.hoisted(() => vi.fn(async () => true));
vi.mock('#/screens/home/useWeatherConditions', () => ({
  useWeatherConditions: () => ({ getCurrentWeatherCondition: requestWeather }),
}));

const Page = () => {
  useUserData();
  return null;
};

test('a page that stays open requests the weather every hour, and soon retries after a failure', async () => {
  const store = createTestStore([accountSlice, appSlice, wifiSlice]);
  store.dispatch(accountActions.setAccountToken('token'));
  store.dispatch(accountActions.updateProfile({ isConfirmedEmail: true }));
  store.dispatch(wifiActions.setNetState({ isConnected: true, isInternetReachable: true }));
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const expectRequests = async (count: number, minutes: number) => {
    await vi.advanceTimersByTimeAsync(minutes * 60_000);
    expect(requestWeather).toHaveBeenCalledTimes(count);
  };
  renderInKit(
    <Provider store={store}>
      <Page />
    </Provider>,
  );
  await expectRequests(1, 50);

  requestWeather.mockResolvedValueOnce(false);
  vi.setSystemTime(Date.now() + 20 * 60_000); // the computer was asleep
  await expectRequests(2, 1);
  await expectRequests(2, 3);
  await expectRequests(3, 2);

  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  await expectRequests(3, 90);
  visibility.mockRestore();
  let answer = (_isKnown: boolean) => {};
  requestWeather.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  document.dispatchEvent(new Event('visibilitychange'));
  await expectRequests(4, 0);
  await expectRequests(4, 180);
  answer(true);
  await expectRequests(5, 1);
});
