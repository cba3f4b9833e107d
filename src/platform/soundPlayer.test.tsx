import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { PlayMode, soundPlayer } from './soundPlayer';
import { watchSounds } from './testing/watchSounds';

const url = new URL('../../simulated-home/cloud/assets/naturesound/sounds/rain.mp3', import.meta.url).href;
const rain = {
  id: '1',
  title: 'Rain',
  url, // a file of one minute
  remoteUrl: `${url}?copy`, // played if the first address fails
  playMode: PlayMode.Normal,
};

beforeEach(() => soundPlayer.reset());

// The player creates one long file, because browsers leave a gap before they repeat a file.
test('a sound of one minute becomes a file of an hour, without silence between the repeats', async () => {
  const browser = watchSounds();
  await userEvent.click(document.body); // browsers play no sound until the user has clicked on the page

  soundPlayer.add(rain);
  await soundPlayer.play();

  const { minutes, longestSilence } = await browser.measureFile();
  expect(minutes).toBe(60);
  expect(longestSilence).toBeLessThan(10); // milliseconds
});

test.each([
  ['paused', () => soundPlayer.pause()],
  ['stopped', () => soundPlayer.reset()],
  ['replaced by another one', () => soundPlayer.add({ ...rain, title: 'Sea' })],
])('a sound that is %s while it loads never starts', async (_, interrupt) => {
  const browser = watchSounds();
  soundPlayer.add(rain);

  const playing = soundPlayer.play(); // begins to load the sound
  interrupt();

  await expect(playing).rejects.toThrow(expect.objectContaining({ name: 'AbortError' }));
  expect(browser.countStarted()).toBe(0);
});
