import { Provider } from 'react-redux';
import { expect, onTestFinished, test, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { useUserData } from './useUserData';

const askForWeather = vi.hoisted(() => vi.fn(async () => true));
vi.mock('#/screens/home/useWeatherConditions', () => ({
  useWeatherConditions: () => ({ getCurrentWeatherCondition: askForWeather }),
}));

const Page = () => {
  useUserData();
  return null;
};

test('a page that stays open shows no weather of an hour ago, and soon tries again what has failed', async () => {
  const store = createTestStore([accountSlice, appSlice, wifiSlice]);
  store.dispatch(accountActions.setAccountToken('token'));
  store.dispatch(accountActions.updateProfile({ isConfirmedEmail: true }));
  store.dispatch(wifiActions.setNetState({ isConnected: true, isInternetReachable: true }));
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const expectQuestions = async (count: number, minutes: number) => {
    await vi.advanceTimersByTimeAsync(minutes * 60_000);
    expect(askForWeather).toHaveBeenCalledTimes(count);
  };
  renderInKit(
    <Provider store={store}>
      <Page />
    </Provider>,
  );
  await expectQuestions(1, 50);

  askForWeather.mockResolvedValueOnce(false);
  vi.setSystemTime(Date.now() + 20 * 60_000); // the computer has slept
  await expectQuestions(2, 1);
  await expectQuestions(2, 3);
  await expectQuestions(3, 2);

  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  await expectQuestions(3, 90);
  visibility.mockRestore();
  let answer = (_isKnown: boolean) => {};
  askForWeather.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  document.dispatchEvent(new Event('visibilitychange'));
  await expectQuestions(4, 0);
  await expectQuestions(4, 180);
  answer(true);
  await expectQuestions(5, 1);
});
