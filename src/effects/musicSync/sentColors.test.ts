import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { customColors } from '#/core/appConfig/customColors';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { musicPhone } from './testing/musicPhone';
import { runMusicSync } from './testing/runMusicSync';
import { tone } from './testing/tone';

// While music sync runs, the phone records the music, and sends its colour to all lamps in the Wi-Fi.

vi.mock('#/platform/appState', async () => (await import('./testing/musicPhone')).appState);
vi.mock('#/platform/microphone', async () => (await import('./testing/musicPhone')).microphone);
vi.mock('#/platform/network', async () => (await import('./testing/musicPhone')).network);
vi.mock('#/platform/udp', async () => (await import('./testing/musicPhone')).udp);

const silence = tone(0);
const greenTone = tone(2048); // the pitch decides the hue

let musicSync: Awaited<ReturnType<typeof runMusicSync>>;

beforeEach(async () => {
  vi.useFakeTimers();
  musicSync = await runMusicSync();
});
afterEach(async () => {
  await musicSync.stop();
  vi.useRealTimers();
});

/** Plays a block of sound, and returns the messages that the phone has sent by its end. */
async function play(block: Uint8Array) {
  const LENGTH_OF_BLOCK = 83; // milliseconds
  musicPhone.deliverSound(block);
  await vi.advanceTimersByTimeAsync(LENGTH_OF_BLOCK);
  return musicPhone.takeSent();
}

it('the colour is sent whenever it changes', async () => {
  expect(await play(greenTone)).toEqual([toAllLamps({ red: 0, green: 77, blue: 0 })]);
  expect(await play(greenTone)).toEqual([]);

  const colorOfSilence = { red: 192, green: 0, blue: 32 };
  expect(await play(silence)).toEqual([toAllLamps(colorOfSilence)]);
  expect(await play(silence)).toEqual([]);
});

it('a colour that the user has chosen replaces the colour of the music', async () => {
  const red = customColors.find(({ color }) => color === '#FF0000')!;
  musicSync.store.dispatch(musicSyncActions.setCustomColor(red.id));

  expect(await play(greenTone)).toEqual([toAllLamps({ red: 77, green: 0, blue: 0 })]);
});

function toAllLamps({ red, green, blue }: { red: number; green: number; blue: number }) {
  const addressOfAllLamps = '192.168.1.255:65501';
  return { bytes: [2, 5, red, green, blue], to: addressOfAllLamps };
}
