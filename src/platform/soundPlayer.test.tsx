import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { PlayMode, soundPlayer } from './soundPlayer';

const url = new URL('../../simulated-home/cloud/assets/naturesound/sounds/rain.mp3', import.meta.url).href;
const rain = { id: '1', url, title: 'Rain', playMode: PlayMode.Normal };
const play = vi.spyOn(HTMLMediaElement.prototype, 'play');

beforeEach(() => {
  soundPlayer.reset();
  play.mockClear();
});

// The player gets one long file, in which the sound is repeated.
test('a sound of one minute is repeated for an hour, without silence in between', async () => {
  await userEvent.click(document.body); // browsers play no sound until the user has interacted with the page
  soundPlayer.add(rain);
  await soundPlayer.play();

  const player = play.mock.contexts[0] as HTMLAudioElement; // the element whose `play` was called
  const ALMOST_AN_HOUR = 3500; // seconds
  const SILENCE = 0.02; // of the highest possible volume
  expect(player.duration).toBeGreaterThan(ALMOST_AN_HOUR);
  expect(await findQuietestMoment(player.src)).toBeGreaterThan(SILENCE);
});

test.each([
  ['paused', () => soundPlayer.pause()],
  ['stopped', () => soundPlayer.reset()],
  ['replaced', () => soundPlayer.add({ ...rain, title: 'Another sound' })], // the player only has one sound
])('a sound that is %s while it loads is not played later', async (_, interrupt) => {
  // The player tries a second address if a sound fails to load. Here it must not, and would call `play` if it did.
  soundPlayer.add({ ...rain, remoteUrl: url });

  const playing = soundPlayer.play();
  interrupt();

  await expect(playing).rejects.toThrow(expect.objectContaining({ name: 'AbortError' }));
  expect(play).not.toHaveBeenCalled();
});

/** Returns the lowest volume, from 0 to 1, around the moment in which the sound starts for the second time. */
async function findQuietestMoment(repeatedSound: string): Promise<number> {
  // The long file is the short one again and again, so this is the sound and its first repetition.
  const { size } = await (await fetch(url)).blob();
  const twoRounds = (await (await fetch(repeatedSound)).blob()).slice(0, 2 * size);
  const sampleRate = 32_000;
  const audio = new OfflineAudioContext(1, 1, sampleRate);
  const samples = (await audio.decodeAudioData(await twoRounds.arrayBuffer())).getChannelData(0);

  // Measures the volume of 100 short moments: 50 before the repetition, and 50 in it.
  const fiveMilliseconds = sampleRate / 200;
  const start = samples.length / 2 - 50 * fiveMilliseconds;
  const volumes = Array.from({ length: 100 }, (_, index) => {
    const from = start + index * fiveMilliseconds;
    return Math.max(...samples.subarray(from, from + fiveMilliseconds).map(Math.abs));
  });
  return Math.min(...volumes);
}
