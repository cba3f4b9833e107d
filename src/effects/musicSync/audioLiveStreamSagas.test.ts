import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { runMusicSync } from './testing/runMusicSync';

// While music sync runs, the phone records the music, and sends its colour to all lamps in the Wi-Fi.

vi.mock('#/platform/appState', async () => (await import('./testing/musicPhone')).appState);
vi.mock('#/platform/microphone', async () => (await import('./testing/musicPhone')).microphone);
vi.mock('#/platform/network', async () => (await import('./testing/musicPhone')).network);
vi.mock('#/platform/udp', async () => (await import('./testing/musicPhone')).udp);

let phone: Awaited<ReturnType<typeof runMusicSync>>;

beforeEach(async () => {
  vi.useFakeTimers();
  phone = await runMusicSync();
  expect(phone.getMusicSync()).toBe('recording');
});
afterEach(async () => {
  await phone.stop();
  vi.useRealTimers();
});

describe('music sync', () => {
  it('stops if the phone leaves the Wi-Fi', async () => {
    await phone.leaveWifi();
    expect(phone.getMusicSync()).toBe('off');
  });

  it('stays off when the phone returns to the Wi-Fi', async () => {
    await phone.leaveWifi();
    await phone.returnToWifi();
    expect(phone.getMusicSync()).toBe('off');
  });

  it('stops if the user disables it on another phone', async () => {
    await phone.otherPhoneDisablesMusicSync();
    expect(phone.getMusicSync()).toBe('off');
  });

  it('stops if another app takes the microphone', () => {
    phone.otherAppTakesMicrophone();
    expect(phone.getMusicSync()).toBe('off');
  });
});

// The app replaces a recording that is longer than an hour.
describe('when the user returns to the app after more than an hour, music sync', () => {
  const HOUR = 60 * 60_000;

  it('pauses for a second, and then starts a new recording', async () => {
    await vi.advanceTimersByTimeAsync(HOUR + 1);

    phone.returnToApp();
    expect(phone.getMusicSync()).toBe('paused');

    await vi.advanceTimersByTimeAsync(1000);
    expect(phone.getMusicSync()).toBe('recording');
  });

  it('stops if another app takes the microphone during the pause', async () => {
    await vi.advanceTimersByTimeAsync(HOUR + 1);

    phone.returnToApp();
    phone.otherAppTakesMicrophone();

    await vi.advanceTimersByTimeAsync(1000);
    expect(phone.getMusicSync()).toBe('off');
  });
});
