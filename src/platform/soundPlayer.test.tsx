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

  const ALMOST_AN_HOUR = 3500; // seconds
  const SILENCE = 0.02; // of the highest possible volume
  const { duration, src } = findPlayingElement();
  expect(duration).toBeGreaterThan(ALMOST_AN_HOUR);
  expect(await findLowestVolumeAtRepetition(src)).toBeGreaterThan(SILENCE);
});

test.each([
  ['paused', () => soundPlayer.pause()],
  ['stopped', () => soundPlayer.reset()],
  ['replaced', () => soundPlayer.add({ ...rain, title: 'Another sound' })], // the player has only one sound at a time
])('a sound that is %s while it loads is not played later', async (_, interrupt) => {
  // The player falls back to this address if a sound fails to load. An interruption must not count as such a failure.
  const remoteUrl = `${url}?copy`;
  soundPlayer.add({ ...rain, remoteUrl });

  const playing = soundPlayer.play();
  interrupt();

  await expect(playing).rejects.toThrow(expect.objectContaining({ name: 'AbortError' }));
  expect(play).not.toHaveBeenCalled();
});

/** Returns the element whose `play` was called. It isn't part of the page. */
const findPlayingElement = () => play.mock.contexts[0] as HTMLAudioElement;

/** Returns the lowest volume, from 0 to 1, within a quarter of a second before and after the sound starts again. */
async function findLowestVolumeAtRepetition(repeatedSound: string): Promise<number> {
  // The long file is the short one again and again, so this is the sound and its first repetition.
  const { size } = await (await fetch(url)).blob();
  const twoRounds = (await (await fetch(repeatedSound)).blob()).slice(0, 2 * size);
  const samples = await decode(twoRounds);

  const secondStart = samples.length / 2;
  const quarterSecond = SAMPLE_RATE / 4;
  return findLowestVolume(samples.subarray(secondStart - quarterSecond, secondStart + quarterSecond));
}

const SAMPLE_RATE = 32_000; // samples per second

async function decode(sound: Blob): Promise<Float32Array> {
  const audio = new OfflineAudioContext(1, 1, SAMPLE_RATE);
  return (await audio.decodeAudioData(await sound.arrayBuffer())).getChannelData(0);
}

/** Returns the volume of the quietest 5 ms. */
function findLowestVolume(samples: Float32Array): number {
  const length = SAMPLE_RATE / 200; // 5 ms
  const volumes: number[] = [];
  for (let from = 0; from < samples.length; from += length) {
    volumes.push(Math.max(...samples.subarray(from, from + length).map(Math.abs)));
  }
  return Math.min(...volumes);
}
