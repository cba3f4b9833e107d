import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { wifiActions } from '#/devices/wifiSlice';
import type { NetworkState } from '#/platform/network';
import { homeWifi, musicPhone } from './testing/musicPhone';
import { runMusicSync } from './testing/runMusicSync';

// While music sync runs, the phone records the music, and sends its colour to all lamps in the Wi-Fi.

vi.mock('#/platform/appState', async () => (await import('./testing/musicPhone')).appState);
vi.mock('#/platform/microphone', async () => (await import('./testing/musicPhone')).microphone);
vi.mock('#/platform/network', async () => (await import('./testing/musicPhone')).network);
vi.mock('#/platform/udp', async () => (await import('./testing/musicPhone')).udp);

let musicSync: Awaited<ReturnType<typeof runMusicSync>>;

beforeEach(async () => {
  vi.useFakeTimers();
  musicSync = await runMusicSync();
});
afterEach(async () => {
  await musicSync.stop();
  vi.useRealTimers();
});

function expectStopped() {
  expect(musicPhone.isRecording).toBe(false);
  expect(musicSync.store.getState().musicSync.isActive).toBe(false);
}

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
    const settingsFromCloud = { isEnabled: false, sensitivity: 'high', broadcastPort: 65_501 } as const;
    musicSync.store.dispatch(musicSyncActions.setCloudConfig(settingsFromCloud));
    await vi.advanceTimersByTimeAsync(0);
    expectStopped();
  });

  it('stops if another app takes the microphone', () => {
    musicPhone.loseMicrophone();
    expectStopped();
  });

  async function changeNetwork(state: NetworkState) {
    const LONG_ENOUGH_TO_STOP = 2000;
    musicSync.store.dispatch(wifiActions.setNetState(state));
    musicPhone.changeNetwork(state);
    await vi.advanceTimersByTimeAsync(LONG_ENOUGH_TO_STOP);
  }
});

// A new recording replaces one that is longer than an hour.
describe('if the user returns to the app after more than an hour', () => {
  const MORE_THAN_AN_HOUR = 60 * 60_000 + 1;
  beforeEach(() => vi.advanceTimersByTimeAsync(MORE_THAN_AN_HOUR));

  it('the recording stops, and starts again a second later', async () => {
    musicPhone.returnToApp();
    expect(musicPhone.isRecording).toBe(false);

    await vi.advanceTimersByTimeAsync(1000);
    expect(musicPhone.isRecording).toBe(true);
    expect(musicSync.store.getState().musicSync.isActive).toBe(true);
  });

  it('music sync stops if another app has the microphone', async () => {
    musicPhone.isMicrophoneTaken = true;
    musicPhone.returnToApp();
    await vi.advanceTimersByTimeAsync(1000);
    expectStopped();
  });
});
