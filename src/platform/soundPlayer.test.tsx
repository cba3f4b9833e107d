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

test('a sound repeats for an hour without a gap', async () => {
  await userEvent.click(document.body); // browsers play no sound until the user has interacted with the page
  soundPlayer.add(rain);
  await soundPlayer.play();

  const player = play.mock.contexts[0] as HTMLAudioElement;
  expect(player.duration).toBeGreaterThan(3500);
  expect(await findQuietestMoment(player.src)).toBeGreaterThan(0.02);
});

test.each([
  ['paused', () => soundPlayer.pause()],
  ['stopped', () => soundPlayer.reset()],
  ['replaced', () => soundPlayer.add({ ...rain, title: 'Another sound' })],
])('a sound that is %s while it loads is not played later', async (_, interrupt) => {
  soundPlayer.add({ ...rain, remoteUrl: url });

  const playing = soundPlayer.play();
  interrupt();

  await expect(playing).rejects.toThrow(expect.objectContaining({ name: 'AbortError' }));
  expect(play).not.toHaveBeenCalled();
});

/** Returns the lowest volume in the half second in which the sound is repeated for the first time, from 0 to 1. */
async function findQuietestMoment(repeatedSound: string): Promise<number> {
  const { size } = await (await fetch(url)).blob();
  const twoRounds = (await (await fetch(repeatedSound)).blob()).slice(0, 2 * size);
  const sampleRate = 32_000;
  const audio = new OfflineAudioContext(1, 1, sampleRate);
  const samples = (await audio.decodeAudioData(await twoRounds.arrayBuffer())).getChannelData(0);

  const fiveMilliseconds = sampleRate / 200;
  const start = samples.length / 2 - 50 * fiveMilliseconds;
  const volumes = Array.from({ length: 100 }, (_, index) => {
    const from = start + index * fiveMilliseconds;
    return Math.max(...samples.subarray(from, from + fiveMilliseconds).map(Math.abs));
  });
  return Math.min(...volumes);
}
