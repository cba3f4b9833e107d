import { expect, vi } from 'vitest';
import { accountActions, accountSlice, loggedInSignal } from '#/core/account/accountSlice';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { musicSyncActions, musicSyncSlice } from '#/devices/effects/musicSyncSlice';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import type { NetworkState } from '#/platform/network';
import { audioLiveStreamSagas } from '../audioLiveStreamSagas';
import { musicSyncPublisher } from '../MusicSyncPublisher';
import { startMusicSync } from '../startMusicSync';
import { homeWifi, musicPhone } from './musicPhone';

const LONG_ENOUGH_TO_OPEN_SOCKET = 1000;
const LONG_ENOUGH_TO_STOP = 2000;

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
    /** Returns what the app does. If its screens show something else than the microphone does, the text says so. */
    getMusicSync() {
      const { isActive } = store.getState().musicSync;
      if (isActive) return musicPhone.isRecording ? 'recording' : 'paused';
      return musicPhone.isRecording ? 'recording, although it is shown as off' : 'off';
    },

    leaveWifi: () => changeNetwork({ ...homeWifi, type: 'cellular' }),
    returnToWifi: () => changeNetwork(homeWifi),
    /** Shows the app again after the user has used another one. */
    returnToApp: musicPhone.returnToApp,
    otherAppTakesMicrophone() {
      musicPhone.isMicrophoneTaken = true;
      if (musicPhone.isRecording) musicPhone.loseMicrophone();
    },
    /** The user disables music sync on another phone, and this one receives the new settings from the cloud. */
    async otherPhoneDisablesMusicSync() {
      const settings = { isEnabled: false, sensitivity: 'high', broadcastPort: 65_501 } as const;
      store.dispatch(musicSyncActions.setCloudConfig(settings));
      await vi.advanceTimersByTimeAsync(0);
    },
    async stop() {
      await musicSyncPublisher.stopLiveStream();
      sagas.cancel();
    },
  };

  async function changeNetwork(state: NetworkState) {
    store.dispatch(wifiActions.setNetState(state));
    musicPhone.changeNetwork(state);
    await vi.advanceTimersByTimeAsync(LONG_ENOUGH_TO_STOP);
  }
}
