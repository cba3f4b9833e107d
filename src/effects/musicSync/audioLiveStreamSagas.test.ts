import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice, loggedInSignal } from '#/core/account/accountSlice';
import { customColors } from '#/core/appConfig/customColors';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { musicSyncActions, musicSyncSlice } from '#/devices/effects/musicSyncSlice';
import { wifiActions, wifiSlice } from '#/devices/wifiSlice';
import type { NetworkState } from '#/platform/network';
import { audioLiveStreamSagas } from './audioLiveStreamSagas';
import { musicSyncPublisher } from './MusicSyncPublisher';
import { startMusicSync } from './startMusicSync';
import { homeWifi, musicPhone } from './testing/musicPhone';
import { tone } from './testing/tone';

// While music sync runs, the phone records the music, and sends its colour to all lamps in the Wi-Fi.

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
  await turnMusicSyncOn(); // so it runs at the beginning of each test
});
afterEach(async () => {
  await musicSyncPublisher.stopLiveStream();
  stopSagas();
  vi.useRealTimers();
});

describe('the colour of the music', () => {
  // The pitch decides the hue. The first tone always has the lowest brightness, 77 of 255.
  const greenTone = tone(2048);
  const DARK_GREEN = { red: 0, green: 77, blue: 0 };
  const DARK_RED = { red: 77, green: 0, blue: 0 };

  it('is sent to all lamps whenever it changes', async () => {
    expect(await play(greenTone)).toEqual([toAllLamps(DARK_GREEN)]);
    expect(await play(greenTone)).toEqual([]);

    const silence = tone(0);
    const COLOR_OF_SILENCE = { red: 192, green: 0, blue: 32 }; // always the same, because silence has no pitch
    expect(await play(silence)).toEqual([toAllLamps(COLOR_OF_SILENCE)]);
    expect(await play(silence)).toEqual([]);
  });

  it('is the one that the user has chosen, in the brightness of the music', async () => {
    const red = customColors.find(({ color }) => color === '#FF0000')!;
    store.dispatch(musicSyncActions.setCustomColor(red.id));

    expect(await play(greenTone)).toEqual([toAllLamps(DARK_RED)]);
  });
});

describe('music sync', () => {
  const mobileNetwork: NetworkState = { ...homeWifi, type: 'cellular' };

  it('stops if the phone leaves the Wi-Fi', async () => {
    await changeNetwork(mobileNetwork);
    expectStopped();
  });

  it('stays off when the phone returns to the Wi-Fi', async () => {
    await changeNetwork(mobileNetwork);
    await changeNetwork(homeWifi);
    expectStopped();
  });

  it('stops if the user disables it on another phone', async () => {
    await receiveFromCloud({ isEnabled: false });
    expectStopped();
  });

  it('stops if another app takes the microphone', () => {
    musicPhone.loseMicrophone();
    expectStopped();
  });
});

// Recordings that are longer than an hour are replaced by a new one when the user returns to the app.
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

async function receiveFromCloud({ isEnabled }: { isEnabled: boolean }) {
  const unchanged = { sensitivity: 'high', broadcastPort: 65_501 } as const;
  store.dispatch(musicSyncActions.setCloudConfig({ isEnabled, ...unchanged }));
  await vi.advanceTimersByTimeAsync(0);
}

async function logIn() {
  const LONG_ENOUGH_TO_OPEN_SOCKET = 1000;
  // Before the login, the app doesn't open its socket to the lamps. So the login has to open it.
  await vi.advanceTimersByTimeAsync(LONG_ENOUGH_TO_OPEN_SOCKET);
  store.dispatch(accountActions.setAccountToken('token'));
  store.dispatch(loggedInSignal());
  await vi.advanceTimersByTimeAsync(LONG_ENOUGH_TO_OPEN_SOCKET);
}

async function turnMusicSyncOn() {
  const showOnScreen = () => {};
  musicSyncPublisher.init();
  store.dispatch(musicSyncActions.setIsSupported(true));
  expect(await startMusicSync(showOnScreen)).toBe(true);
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
  const broadcastAddress = '192.168.1.255'; // reaches all devices in `homeWifi`
  return { bytes: [2, 5, red, green, blue], to: `${broadcastAddress}:65501` };
}

async function changeNetwork(state: NetworkState) {
  const LONG_ENOUGH_TO_STOP = 2000;
  store.dispatch(wifiActions.setNetState(state));
  musicPhone.changeNetwork(state);
  await vi.advanceTimersByTimeAsync(LONG_ENOUGH_TO_STOP);
}
