import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { PlayMode, soundPlayer } from './soundPlayer';

const url = new URL('../../simulated-home/cloud/assets/naturesound/sounds/rain.mp3', import.meta.url).href;
const rain = { id: '1', url, title: 'Rain', playMode: PlayMode.Normal };
const play = vi.spyOn(HTMLMediaElement.prototype, 'play');

test('a sound repeats without a gap', async () => {
  // Browsers play no sound until the user has interacted with the page.
  await userEvent.click(document.body);
  soundPlayer.add(rain);
  await soundPlayer.play();
  const player = play.mock.contexts[0] as HTMLAudioElement;
  expect(player.duration).toBeGreaterThan(3500);

  const round = await (await fetch(url)).blob();
  const rounds = (await (await fetch(player.src)).blob()).slice(0, 2 * round.size);
  const heard = await new OfflineAudioContext(1, 1, 32_000).decodeAudioData(await rounds.arrayBuffer());
  const samples = heard.getChannelData(0);
  const seam = samples.length / 2;
  const loudest = (from: number) => Math.max(...samples.subarray(from, from + 160).map(Math.abs));
  // The loudest sample in each 5 ms of the half second around the seam.
  const levels = Array.from({ length: 100 }, (_, index) => loudest(seam + (index - 50) * 160));
  expect(Math.min(...levels)).toBeGreaterThan(0.02);
});

test.each([
  ['paused', () => soundPlayer.pause()],
  ['stopped', () => soundPlayer.reset()],
  ['replaced', () => soundPlayer.add({ ...rain, title: 'Another' })],
])('a sound that is %s while it loads is not played later', async (_, end) => {
  soundPlayer.reset();
  play.mockClear();
  soundPlayer.add({ ...rain, remoteUrl: url });
  const start = soundPlayer.play();
  end();
  await expect(start).rejects.toThrow(expect.objectContaining({ name: 'AbortError' }));
  expect(play).not.toHaveBeenCalled();
});
