import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { natureSounds } from '#/core/appConfig/natureSounds';
import { appSlice } from '#/core/appSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { natureSoundPlayer } from './natureSoundPlayer';

const speaker = vi.hoisted(() => ({
  activeTrack: null as { title: string } | null,
  play: vi.fn(async () => {}),
}));
vi.mock('#/platform/soundPlayer', async (original) => ({
  ...(await original<object>()),
  soundPlayer: {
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

const fire = natureSounds.find(({ title }) => title?.en === 'Fire Crackling')!;
const rain = natureSounds.find(({ title }) => title?.en === 'Rain Thunder')!;
const heardSound = () => speaker.activeTrack?.title ?? 'silence';

beforeEach(() => {
  createTestStore([appSlice]);
  vi.useFakeTimers();
  speaker.activeTrack = null;
});
afterEach(() => void vi.useRealTimers());

describe('a preview', () => {
  it('lasts five seconds, even if an earlier one was stopped', async () => {
    await natureSoundPlayer.startPreview(rain);
    await vi.advanceTimersByTimeAsync(3_000);
    await natureSoundPlayer.stopPreview();
    expect(await natureSoundPlayer.startPreview(fire)).toBe(true);

    await vi.advanceTimersByTimeAsync(4_999);
    expect(heardSound()).toBe('Fire Crackling');
    await vi.advanceTimersByTimeAsync(1);
    expect(heardSound()).toBe('silence');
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
  beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));

  it('is removed from the player', async () => {
    speaker.play.mockRejectedValueOnce(failure);

    expect(await natureSoundPlayer.startPreview(fire)).toBe(false);

    expect(heardSound()).toBe('silence');
  });

  it('doesn’t stop the sound that has replaced it', async () => {
    let fail = (_reason: Error) => {};
    speaker.play.mockReturnValueOnce(new Promise((_resolve, reject) => (fail = reject)));
    const isFirePlaying = natureSoundPlayer.startPreview(fire);
    await natureSoundPlayer.startPreview(rain);

    fail(failure);

    expect(await isFirePlaying).toBe(false);
    expect(heardSound()).toBe('Rain Thunder');
  });
});

describe('the sound of an effect', () => {
  it('is loaded from the address in the current configuration', async () => {
    const outdated = { soundURL: 'http://old.example/fire.mp3', thumbnailURL: 'http://old.example/fire.png' };

    await natureSoundPlayer.startPlayback({ ...fire, ...outdated });

    expect(speaker.activeTrack).toMatchObject({ remoteUrl: fire.soundURL, artwork: fire.thumbnailURL });
  });
});
