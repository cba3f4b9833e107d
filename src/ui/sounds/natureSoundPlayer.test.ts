import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { natureSoundPlayer } from './natureSoundPlayer';

/** What the phone's speaker has played, in order. */
const played: string[] = [];
const play = vi.hoisted(() => vi.fn(async () => {}));
let activeTrack: { id: string; title: string } | null = null;
vi.mock('#/platform/soundPlayer', async (original) => ({
  ...(await original<object>()),
  soundPlayer: {
    getState: () => ({ activeTrack }),
    add(track: { id: string; title: string }) {
      activeTrack = track;
      played.push(`${track.id} ${track.title}`);
    },
    reset() {
      activeTrack = null;
      played.push('silence');
    },
    play,
  },
}));

const fire = natureSounds.find(({ id }) => id === 8)!;
const rain = natureSounds.find(({ id }) => id === 1)!;

beforeEach(() => {
  createTestStore([appSlice]);
  vi.useFakeTimers();
  played.length = 0;
});
afterEach(() => vi.useRealTimers());

test('each preview lasts five seconds, even if the previous one was stopped early', async () => {
  await natureSoundPlayer.startPreview(fire);
  await vi.advanceTimersByTimeAsync(3000);
  await natureSoundPlayer.stopPreview();
  expect(await natureSoundPlayer.startPreview(fire)).toBe(true);
  played.length = 0;
  await vi.advanceTimersByTimeAsync(4999);
  expect(played).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(played).toEqual(['silence']);
});

test('a scene that starts during a preview keeps playing', async () => {
  await natureSoundPlayer.startPreview(fire);
  await natureSoundPlayer.startPlayback(rain);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(played.at(-1)).toBe('1 Rain Thunder');
});

test('a sound that can’t be played is removed, without stopping a newer one', async () => {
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

test('an effect’s sound is loaded from the address in the current configuration', async () => {
  const moved = { soundURL: 'http://gone/fire.mp3', thumbnailURL: 'http://gone/fire.png' };
  await natureSoundPlayer.startPlayback({ ...fire, ...moved });
  expect(activeTrack).toMatchObject({ remoteUrl: fire.soundURL, artwork: fire.thumbnailURL });
});
