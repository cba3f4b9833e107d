import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { PlayMode, soundPlayer } from './soundPlayer';

const url = new URL('../../simulated-home/cloud/assets/naturesound/sounds/rain.mp3', import.meta.url).href;
const rain = {
  id: '1',
  title: 'Rain',
  url, // a file of one minute
  remoteUrl: `${url}?copy`, // played if the first address fails
  playMode: PlayMode.Normal,
};

/** Called when the browser starts a sound. The sounds are really played. */
const play = vi.spyOn(HTMLMediaElement.prototype, 'play');
beforeEach(() => {
  soundPlayer.reset();
  play.mockClear();
});

// The player creates one long file, because browsers leave a gap before they repeat a file.
test('a sound of one minute becomes a file of an hour, without silence between the repeats', async () => {
  await userEvent.click(document.body); // browsers play no sound until the user has clicked on the page

  soundPlayer.add(rain);
  await soundPlayer.play();

  // Reading the file is much faster than listening to the sound.
  const player = play.mock.contexts[0] as HTMLAudioElement;
  expect(player.duration / 60).toBeCloseTo(60, 0);
  const file = await (await fetch(player.src)).blob();
  const twoMinutes = file.slice(0, file.size / 30); // an MP3 file can be cut anywhere, since it consists of independent frames
  expect(await findLongestSilence(twoMinutes)).toBeLessThan(10); // milliseconds
});

test.each([
  ['paused', () => soundPlayer.pause()],
  ['stopped', () => soundPlayer.reset()],
  ['replaced by another one', () => soundPlayer.add({ ...rain, title: 'Sea' })],
])('a sound that is %s while it loads never starts', async (_, interrupt) => {
  soundPlayer.add(rain);

  const playing = soundPlayer.play(); // begins to load the sound
  interrupt();

  await expect(playing).rejects.toThrow(expect.objectContaining({ name: 'AbortError' }));
  expect(play).not.toHaveBeenCalled();
});

/** Returns the longest silence in a sound, in milliseconds. */
async function findLongestSilence(sound: Blob): Promise<number> {
  const decoder = new OfflineAudioContext({ length: 1, sampleRate: 32_000 }); // only converts the file to numbers
  const audio = await decoder.decodeAudioData(await sound.arrayBuffer());

  let silence = 0;
  let longestSilence = 0;
  for (const volume of audio.getChannelData(0)) {
    const isSilent = Math.abs(volume) < 0.02; // the loudest possible sound has 1
    silence = isSilent ? silence + 1 : 0;
    longestSilence = Math.max(longestSilence, silence);
  }
  const valuesPerMillisecond = audio.sampleRate / 1000;
  return longestSilence / valuesPerMillisecond;
}
