import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { PlayMode, soundPlayer } from './soundPlayer';

const url = new URL('../../simulated-home/cloud/assets/naturesound/sounds/rain.mp3', import.meta.url).href;
const rain = { id: '1', url, title: 'Rain', playMode: PlayMode.Normal }; // lasts a minute
const play = vi.spyOn(HTMLMediaElement.prototype, 'play'); // only records the calls: the browser still plays the sound

beforeEach(() => {
  soundPlayer.reset();
  play.mockClear();
});

// The player gets one long file, in which the sound is repeated.
test('a sound of one minute is repeated for an hour, without silence in between', async () => {
  await userEvent.click(document.body); // browsers play no sound until the user has interacted with the page
  soundPlayer.add(rain);
  await soundPlayer.play();

  const player = findPlayingElement();
  const ALMOST_AN_HOUR = 3500; // seconds
  expect(player.duration).toBeGreaterThan(ALMOST_AN_HOUR);

  const soundAndFirstRepeat = await loadFirstTwoMinutes(player.src);
  const longestSilence = await findLongestSilence(soundAndFirstRepeat);
  expect(longestSilence).toBeLessThan(10); // milliseconds
});

test.each([
  ['paused', () => soundPlayer.pause()],
  ['stopped', () => soundPlayer.reset()],
  ['replaced', () => soundPlayer.add({ ...rain, title: 'Another sound' })], // the player has only one sound at a time
])('a sound that is %s while it loads is not played later', async (_, interrupt) => {
  const fallbackUrl = `${url}?fallback`; // only for sounds that can't be loaded, not for interrupted ones
  soundPlayer.add({ ...rain, remoteUrl: fallbackUrl });

  const playing = soundPlayer.play();
  interrupt();

  await expect(playing).rejects.toThrow(expect.objectContaining({ name: 'AbortError' }));
  expect(play).not.toHaveBeenCalled(); // neither the sound nor its fallback
});

/** Returns the element whose `play` was called. It isn't part of the page. */
const findPlayingElement = () => play.mock.contexts[0] as HTMLAudioElement;

/** Returns the start of a file of one hour. MP3 files can be cut anywhere, since they consist of independent frames. */
async function loadFirstTwoMinutes(url: string): Promise<Blob> {
  const hour = await (await fetch(url)).blob();
  const minute = hour.size / 60;
  return hour.slice(0, 2 * minute);
}

/** Returns how many milliseconds the longest silence in a sound takes. */
async function findLongestSilence(sound: Blob): Promise<number> {
  const SAMPLES_PER_MS = 32;
  const audio = new OfflineAudioContext(1, 1, 1000 * SAMPLES_PER_MS);
  const samples = (await audio.decodeAudioData(await sound.arrayBuffer())).getChannelData(0);

  let silence = 0;
  let longestSilence = 0;
  for (const sample of samples) {
    const isSilent = Math.abs(sample) < 0.02; // of the highest possible volume
    silence = isSilent ? silence + 1 : 0;
    longestSilence = Math.max(longestSilence, silence);
  }
  return longestSilence / SAMPLES_PER_MS;
}
