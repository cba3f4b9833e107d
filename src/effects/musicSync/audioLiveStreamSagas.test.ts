import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice, loggedInSignal } from '#/core/account/accountSlice';
import { customColors } from '#/core/appConfig/customColors';
import { appSlice } from '#/core/appSlice';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { audioStreamSignal, musicSyncActions, musicSyncSlice } from '#/devices/effects/musicSyncSlice';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import type { NetworkState } from '#/platform/network';
import { audioLiveStreamSagas } from './audioLiveStreamSagas';
import { musicSyncPublisher } from './MusicSyncPublisher';
import { markMusicSyncStopped } from './stopMusicSync';
import { homeWifi, musicPhone } from './testing/musicPhone';
import { tone } from './testing/tone';

vi.mock('#/platform/appState', async () => (await import('./testing/musicPhone')).appState);
vi.mock('#/platform/microphone', async () => (await import('./testing/musicPhone')).microphone);
vi.mock('#/platform/network', async () => (await import('./testing/musicPhone')).network);
vi.mock('#/platform/udp', async () => (await import('./testing/musicPhone')).udp);

const ALL_LAMPS = '192.168.1.255:65501';
const HOUR = 60 * 60_000;

let store: ReturnType<typeof openStore>;
let stopSagas: () => void;

beforeEach(async () => {
  vi.useFakeTimers();
  musicPhone.isMicrophoneTaken = false;
  store = openStore();
  stopSagas = () => sagas.cancel();
  const sagas = store.runSaga(audioLiveStreamSagas);
  await logIn();
  await startMusicSync();
});
afterEach(async () => {
  await musicSyncPublisher.stopLiveStream();
  stopSagas();
  vi.useRealTimers();
});

describe('the colour of the music', () => {
  it('is broadcast on the Wi-Fi whenever it changes, right after a login', async () => {
    const highTone = tone(3000);
    const silence = tone(0);

    // After two bytes for the format, a datagram contains red, green and blue.
    expect(await play(highTone)).toEqual([{ bytes: [2, 5, 0, 77, 71], to: ALL_LAMPS }]);
    expect(await play(highTone)).toEqual([]);
    expect(await play(silence)).toEqual([{ bytes: [2, 5, 192, 0, 32], to: ALL_LAMPS }]);
    expect(await play(silence)).toEqual([]);
  });

  it('is the one that the user has chosen, as bright as the music is loud', async () => {
    const red = customColors.find(({ color }) => color === '#FF0000')!;
    store.dispatch(musicSyncActions.setCustomColor(red.id));

    expect(await play(tone(3000))).toEqual([{ bytes: [2, 5, 77, 0, 0], to: ALL_LAMPS }]);
  });
});

describe('music sync stops', () => {
  it('without Wi-Fi, and doesn’t start again automatically', async () => {
    await changeNetwork({ ...homeWifi, type: 'cellular' });
    expectStopped();

    await changeNetwork(homeWifi);
    expectStopped();
  });

  it('if another phone disables it', async () => {
    const changedByOtherPhone = {
      isEnabled: false,
      sensitivity: 'high',
      broadcastPort: 65_501,
    } as const;
    store.dispatch(musicSyncActions.setCloudConfig(changedByOtherPhone));
    await vi.advanceTimersByTimeAsync(0);

    expectStopped();
  });

  it('if the microphone is lost', () => {
    musicPhone.loseMicrophone();

    expect(store.getState().musicSync.isActive).toBe(false);
  });

  function expectStopped() {
    expect(musicPhone.isRecording).toBe(false);
    expect(store.getState().musicSync.isActive).toBe(false);
  }
});

describe('if the user returns to the app after more than an hour', () => {
  it('the recording restarts', async () => {
    await vi.advanceTimersByTimeAsync(HOUR + 1);
    musicPhone.returnToApp();
    expect(musicPhone.isRecording).toBe(false);
    await vi.advanceTimersByTimeAsync(1000);

    expect(musicPhone.isRecording).toBe(true);
    expect(store.getState().musicSync.isActive).toBe(true);
  });

  it('music sync stops if the recording can’t be restarted', async () => {
    musicPhone.isMicrophoneTaken = true;

    await vi.advanceTimersByTimeAsync(HOUR + 1);
    musicPhone.returnToApp();
    await vi.advanceTimersByTimeAsync(1000);

    expect(musicPhone.isRecording).toBe(false);
    expect(store.getState().musicSync.isActive).toBe(false);
  });
});

function openStore() {
  const opened = createTestStore([accountSlice, appSlice, musicSyncSlice, wifiSlice]);
  opened.dispatch(wifiActions.setNetState(homeWifi));
  return opened;
}

async function logIn() {
  await vi.advanceTimersByTimeAsync(1000);
  store.dispatch(accountActions.setAccountToken('token'));
  store.dispatch(loggedInSignal());
  await vi.advanceTimersByTimeAsync(1000);
}

async function startMusicSync() {
  musicSyncPublisher.init();
  store.dispatch(musicSyncActions.setIsSupported(true));
  const broadcast = (color: Parameters<typeof audioStreamSignal>[0]) => dispatch(audioStreamSignal(color));
  await musicSyncPublisher.startLiveStream(broadcast, 'high', markMusicSyncStopped);
  store.dispatch(musicSyncActions.setIsActive(true));
}

/** Plays a block of sound, and returns the datagrams that are sent for it. */
async function play(block: Uint8Array) {
  const MS_PER_BLOCK = 83;
  musicPhone.deliverSound(block);
  await vi.advanceTimersByTimeAsync(MS_PER_BLOCK);
  return musicPhone.takeSent();
}

async function changeNetwork(state: NetworkState) {
  store.dispatch(wifiActions.setNetState(state));
  musicPhone.changeNetwork(state);
  await vi.advanceTimersByTimeAsync(2000);
}
