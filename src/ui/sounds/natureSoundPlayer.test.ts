/*
 * Checks how `natureSoundPlayer` handles previews, failures and saved sounds, using a fake speaker
 * that holds a single active track. The player's own code runs, while `soundPlayer` below it is
 * replaced, and `heardSound` tells which track is left. Fake timers drive the clock, so no test
 * really waits for a preview to end. The store has to exist before the first call, because the
 * player looks up sounds in its configuration.
 */
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { natureSoundPlayer } from './natureSoundPlayer';

// A preview is a short sample of a sound. Playback belongs to a scene, and goes on until the scene ends.

const fire = natureSounds.find(({ title }) => title?.en === 'Fire Crackling')!;
const rain = natureSounds.find(({ title }) => title?.en === 'Rain Thunder')!;

beforeEach(() => {
  createTestStore([appSlice]);
  vi.useFakeTimers();
  // The speaker is shared by all tests here, so a track left by one of them would still be heard
  // in the next.
  speaker.activeTrack = null;
});
afterEach(() => void vi.useRealTimers());

describe('a preview', () => {
  it('lasts five seconds', async () => {
    expect(await natureSoundPlayer.startPreview(fire)).toBe(true);

    await vi.advanceTimersByTimeAsync(4_999);
    expect(heardSound()).toBe('Fire Crackling');
    await vi.advanceTimersByTimeAsync(1);
    expect(heardSound()).toBe('silence');
  });

  it('isn’t shortened by an earlier preview that was stopped', async () => {
    await natureSoundPlayer.startPreview(rain);
    await vi.advanceTimersByTimeAsync(3_000);
    await natureSoundPlayer.stopPreview();
    await natureSoundPlayer.startPreview(fire);

    // The first preview would have ended at 5,000 ms. The second starts at 3,000 ms and lasts
    // until 8,000 ms, so it must still be heard now, at 7,999 ms. A timer left over from the first
    // would have silenced it.
    await vi.advanceTimersByTimeAsync(4_999);

    expect(heardSound()).toBe('Fire Crackling');
  });

  it('doesn’t stop the sound of a scene that starts in the meantime', async () => {
    await natureSoundPlayer.startPreview(fire);
    await natureSoundPlayer.startPlayback(rain);

    await vi.advanceTimersByTimeAsync(60_000);

    expect(heardSound()).toBe('Rain Thunder');
  });
});

describe('a sound that can’t be played', () => {
  const failure = new Error('no such file');
  beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {})); // the failure is logged
  afterEach(() => vi.mocked(console.log).mockRestore());

  it('is removed from the player', async () => {
    speaker.play.mockRejectedValueOnce(failure);

    expect(await natureSoundPlayer.startPreview(fire)).toBe(false);

    expect(heardSound()).toBe('silence');
  });

  it('doesn’t stop the sound that has replaced it', async () => {
    const failAfterOneSecond = () =>
      new Promise<void>((_resolve, reject) => void setTimeout(reject, 1000, failure));
    speaker.play.mockImplementationOnce(failAfterOneSecond);
    // This isn't awaited, because its `play` settles only when the clock advances. The call still
    // gets as far as `play` at once, so it uses up the failing implementation before the second
    // preview starts.
    const fireResult = natureSoundPlayer.startPreview(fire);
    await natureSoundPlayer.startPreview(rain);

    await vi.advanceTimersByTimeAsync(1000);

    expect(await fireResult).toBe(false);
    expect(heardSound()).toBe('Rain Thunder');
  });
});

test('the sound of a saved effect is loaded from its current address, not from the saved one', async () => {
  const saved = {
    ...fire,
    soundURL: 'http://old.example/fire.mp3',
    thumbnailURL: 'http://old.example/fire.png',
  };

  await natureSoundPlayer.startPlayback(saved);

  // The saved copy keeps its id, by which the player finds the current entry.
  expect(speaker.activeTrack).toMatchObject({ remoteUrl: fire.soundURL, artwork: fire.thumbnailURL });
});

function heardSound(): string {
  return speaker.activeTrack?.title ?? 'silence';
}

/** Stands in for the phone's sound player. */
const speaker = vi.hoisted(() => ({
  activeTrack: null as { title: string } | null,
  play: vi.fn(async () => {}),
}));
// The rest of the module stays real, because the player also takes `PlayMode` from it.
vi.mock('#/platform/soundPlayer', async (original) => ({
  ...(await original<object>()),
  soundPlayer: {
    // This has to return the very object that `add` received, because the player compares tracks
    // by identity before it removes a failed one.
    getState: () => ({ activeTrack: speaker.activeTrack }),
    add(track: { title: string }) {
      speaker.activeTrack = track;
    },
    reset() {
      speaker.activeTrack = null;
    },
    play: speaker.play,
  },
}));
