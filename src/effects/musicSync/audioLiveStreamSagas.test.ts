import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice, loggedInSignal } from '#/core/account/accountSlice';
import { customColors } from '#/core/appConfig/customColors';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { audioStreamSignal, musicSyncActions, musicSyncSlice } from '#/devices/effects/musicSyncSlice';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import type { NetworkState } from '#/platform/network';
import { audioLiveStreamSagas } from './audioLiveStreamSagas';
import { musicSyncPublisher } from './MusicSyncPublisher';
import { markMusicSyncStopped } from './stopMusicSync';
import { homeWifi, musicPhone } from './testing/musicPhone';
import { tone } from './testing/tone';

/*
 * While music sync runs, the phone records the music, and sends its colour to all lamps in the Wi-Fi. Before each of
 * these tests, a user has logged in and started it.
 */

vi.mock('#/platform/appState', async () => (await import('./testing/musicPhone')).appState);
vi.mock('#/platform/microphone', async () => (await import('./testing/musicPhone')).microphone);
vi.mock('#/platform/network', async () => (await import('./testing/musicPhone')).network);
vi.mock('#/platform/udp', async () => (await import('./testing/musicPhone')).udp);

const openStore = () => createTestStore([accountSlice, appSlice, musicSyncSlice, wifiSlice]);
let store: ReturnType<typeof openStore>;
let stopSagas: () => void;

beforeEach(async () => {
  vi.useFakeTimers();
  musicPhone.isMicrophoneTaken = false;
  store = openStore();
  store.dispatch(wifiActions.setNetState(homeWifi));
  const sagas = store.runSaga(audioLiveStreamSagas);
  stopSagas = () => sagas.cancel();
  await logIn();
  await startMusicSync();
});
afterEach(async () => {
  await musicSyncPublisher.stopLiveStream();
  stopSagas();
  vi.useRealTimers();
});

describe('the colour of the music', () => {
  const highTone = tone(3000);
  const silence = tone(0);

  it('is sent to all lamps whenever it changes', async () => {
    const turquoise = { red: 0, green: 77, blue: 71 };
    const darkRed = { red: 192, green: 0, blue: 32 }; // always used for silence
    expect(await play(highTone)).toEqual([toAllLamps(turquoise)]);
    expect(await play(highTone)).toEqual([]);
    expect(await play(silence)).toEqual([toAllLamps(darkRed)]);
    expect(await play(silence)).toEqual([]);
  });

  it('is the one that the user has chosen, in the brightness of the music', async () => {
    const red = customColors.find(({ color }) => color === '#FF0000')!;
    store.dispatch(musicSyncActions.setCustomColor(red.id));

    const dimmedRed = { red: 77, green: 0, blue: 0 }; // 30 % of 255, as music always begins with the lowest brightness
    expect(await play(highTone)).toEqual([toAllLamps(dimmedRed)]);
  });
});

describe('music sync stops', () => {
  it('if the phone leaves the Wi-Fi, and stays off when it returns', async () => {
    await changeNetwork({ ...homeWifi, type: 'cellular' });
    expectStopped();

    await changeNetwork(homeWifi);
    expectStopped();
  });

  it('if the user disables it on another phone', async () => {
    const otherSettings = { sensitivity: 'high', broadcastPort: 65_501 } as const;
    store.dispatch(musicSyncActions.setCloudConfig({ isEnabled: false, ...otherSettings }));
    await vi.advanceTimersByTimeAsync(0);
    expectStopped();
  });

  it('if another app takes the microphone', () => {
    musicPhone.loseMicrophone();
    expectStopped();
  });
});

// When the user returns to the app, it replaces recordings that are older than an hour by new ones.
describe('if the user returns to the app after more than an hour', () => {
  const MORE_THAN_AN_HOUR = 60 * 60_000 + 1;

  it('the recording stops, and starts again a second later', async () => {
    await vi.advanceTimersByTimeAsync(MORE_THAN_AN_HOUR);
    musicPhone.returnToApp();
    expect(musicPhone.isRecording).toBe(false);

    await vi.advanceTimersByTimeAsync(1000);
    expect(musicPhone.isRecording).toBe(true);
    expect(store.getState().musicSync.isActive).toBe(true);
  });

  it('music sync stops if another app has the microphone by then', async () => {
    await vi.advanceTimersByTimeAsync(MORE_THAN_AN_HOUR);
    musicPhone.isMicrophoneTaken = true;
    musicPhone.returnToApp();
    await vi.advanceTimersByTimeAsync(1000);
    expectStopped();
  });
});

function expectStopped() {
  expect(musicPhone.isRecording).toBe(false);
  expect(store.getState().musicSync.isActive).toBe(false);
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
  const broadcast = (color: Parameters<typeof audioStreamSignal>[0]) =>
    store.dispatch(audioStreamSignal(color));
  await musicSyncPublisher.startLiveStream(broadcast, 'high', markMusicSyncStopped);
  store.dispatch(musicSyncActions.setIsActive(true));
}

/** Plays a block of sound, and returns what the phone has sent to lamps by its end. */
async function play(block: Uint8Array) {
  const LENGTH_OF_BLOCK = 83; // milliseconds
  musicPhone.deliverSound(block);
  await vi.advanceTimersByTimeAsync(LENGTH_OF_BLOCK);
  return musicPhone.takeSent();
}

/** Returns the message that shows a colour on all lamps in the phone's Wi-Fi. */
function toAllLamps({ red, green, blue }: { red: number; green: number; blue: number }) {
  return { bytes: [2, 5, red, green, blue], to: '192.168.1.255:65501' };
}

async function changeNetwork(state: NetworkState) {
  store.dispatch(wifiActions.setNetState(state));
  musicPhone.changeNetwork(state);
  await vi.advanceTimersByTimeAsync(2000);
}
