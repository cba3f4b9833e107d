import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { natureSoundPlayer } from './natureSoundPlayer';

/** What the phone's speaker does. */
const heard: string[] = [];
const play = vi.hoisted(() => vi.fn(async () => {}));
let activeTrack: { id: string; title: string } | null = null;
vi.mock('#/platform/soundPlayer', async (original) => ({
  ...(await original<object>()),
  soundPlayer: {
    getState: () => ({ activeTrack }),
    add(track: { id: string; title: string }) {
      activeTrack = track;
      heard.push(`${track.id} ${track.title}`);
    },
    reset() {
      activeTrack = null;
      heard.push('silence');
    },
    play,
  },
}));

const fire = natureSounds.find(({ id }) => id === 8)!;
const rain = natureSounds.find(({ id }) => id === 1)!;

beforeEach(() => {
  createTestStore([appSlice]);
  vi.useFakeTimers();
  heard.length = 0;
});
afterEach(() => vi.useRealTimers());

test('every preview lasts five seconds, whatever ended the one before', async () => {
  await natureSoundPlayer.startPreview(fire);
  await vi.advanceTimersByTimeAsync(3000);
  await natureSoundPlayer.stopPreview();
  expect(await natureSoundPlayer.startPreview(fire)).toBe(true);
  heard.length = 0;
  await vi.advanceTimersByTimeAsync(4999);
  expect(heard).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(heard).toEqual(['silence']);
});

test('a scene that starts during a preview plays on', async () => {
  await natureSoundPlayer.startPreview(fire);
  await natureSoundPlayer.startPlayback(rain);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(heard.at(-1)).toBe('1 Rain Thunder');
});

test('a sound that cannot be played leaves the player, but not to the harm of the next', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  play.mockRejectedValueOnce(new Error('no such file'));
  expect(await natureSoundPlayer.startPreview(fire)).toBe(false);
  expect(activeTrack).toBeNull();

  let fail = (_reason: Error) => {};
  play.mockReturnValueOnce(new Promise((_resolve, reject) => (fail = reject)));
  const late = natureSoundPlayer.startPreview(fire);
  await natureSoundPlayer.startPreview(rain);
  fail(new Error('no such file'));
  expect(await late).toBe(false);
  expect(activeTrack).toMatchObject({ title: 'Rain Thunder' });
});

test('the sound that an effect has kept comes from where the configuration has it now', async () => {
  const moved = { soundURL: 'http://gone/fire.mp3', thumbnailURL: 'http://gone/fire.png' };
  await natureSoundPlayer.startPlayback({ ...fire, ...moved });
  expect(activeTrack).toMatchObject({ remoteUrl: fire.soundURL, artwork: fire.thumbnailURL });
});
