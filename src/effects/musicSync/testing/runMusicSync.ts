import { expect, vi } from 'vitest';
import { accountActions, accountSlice, loggedInSignal } from '#/core/account/accountSlice';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { musicSyncActions, musicSyncSlice } from '#/devices/effects/musicSyncSlice';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import { audioLiveStreamSagas } from '../audioLiveStreamSagas';
import { musicSyncPublisher } from '../MusicSyncPublisher';
import { startMusicSync } from '../startMusicSync';
import { homeWifi, musicPhone } from './musicPhone';

const LONG_ENOUGH_TO_OPEN_SOCKET = 1000;

/** Logs in on a phone in the Wi-Fi, and switches music sync on. Needs fake timers. */
export async function runMusicSync() {
  musicPhone.isMicrophoneTaken = false;
  const store = createTestStore([accountSlice, appSlice, musicSyncSlice, wifiSlice]);
  store.dispatch(wifiActions.setNetState(homeWifi));
  const sagas = store.runSaga(audioLiveStreamSagas);

  // Before the login, the app doesn't open its socket to the lamps. So the login has to open it.
  await vi.advanceTimersByTimeAsync(LONG_ENOUGH_TO_OPEN_SOCKET);
  store.dispatch(accountActions.setAccountToken('token'));
  store.dispatch(loggedInSignal());
  await vi.advanceTimersByTimeAsync(LONG_ENOUGH_TO_OPEN_SOCKET);

  const showOnScreen = () => {};
  musicSyncPublisher.init();
  store.dispatch(musicSyncActions.setIsSupported(true));
  expect(await startMusicSync(showOnScreen)).toBe(true);

  return {
    store,
    async stop() {
      await musicSyncPublisher.stopLiveStream();
      sagas.cancel();
    },
  };
}
