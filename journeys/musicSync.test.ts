import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';

const RATE = 48_000;
const SECONDS = 10;

/** Creates a tone that is alternately loud and soft. The browser repeats it as the input of its microphone. */
function createTone(hertz: number): Buffer {
  const samples = RATE * SECONDS;
  const file = Buffer.alloc(44 + samples * 2);
  file.write('RIFF', 0);
  file.writeUInt32LE(36 + samples * 2, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(RATE, 24);
  file.writeUInt32LE(RATE * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(samples * 2, 40);
  for (let sample = 0; sample < samples; sample++) {
    const loudness = Math.floor(sample / RATE) % 2 ? 6000 : 32_000;
    file.writeInt16LE(
      Math.round(loudness * Math.sin((2 * Math.PI * hertz * sample) / RATE)),
      44 + sample * 2,
    );
  }
  return file;
}

declare global {
  interface Window {
    microphone?: MediaStreamTrack;
  }
}

/** Lets the test see whether the browser is recording. */
const watchMicrophone = (page: Page) =>
  page.evaluate(() => {
    const media = navigator.mediaDevices;
    const listen = media.getUserMedia.bind(media);
    media.getUserMedia = async (constraints) => {
      const stream = await listen(constraints);
      window.microphone = stream.getAudioTracks()[0];
      return stream;
    };
  });
const isRecording = (page: Page) => page.evaluate(() => window.microphone?.readyState === 'live');

let app: AppUnderTest;
let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'tone-'));
  const tone = join(folder, 'tone.wav');
  await writeFile(tone, createTone(3000));
  app = await startAppUnderTest({
    browserArguments: [
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-audio-capture=${tone}`,
      '--autoplay-policy=no-user-gesture-required',
    ],
  });
});
afterAll(async () => {
  await app.close();
  await rm(folder, { recursive: true });
});

/**
 * Expands a section of the panel, and waits for its full height: presses on a row that is still scrolling are ignored.
 */
async function unfold(section: Locator) {
  await section.click();
  await section.evaluate(async (title) => {
    const body = title.nextElementSibling as HTMLElement;
    while (body.offsetHeight < (body.firstElementChild as HTMLElement).offsetHeight)
      await new Promise(requestAnimationFrame);
  });
}

it('a lamp follows the music until the phone leaves the Wi-Fi, or the user logs out', async () => {
  const { page, phone, errors } = await app.openPhone({
    browser: { permissions: ['microphone'], viewport: { width: 390, height: 1400 } },
  });
  await logIn(page, app.home.cloud.demoAccount);
  await watchMicrophone(page);
  const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
  const [sofa, bedside] = [app.home.device('Sofa lamp'), app.home.device('Bedside lamp')];

  await button('Music Sync').click();
  await button('Party hard!').click();
  await unfold(button('Synced devices'));
  await page.getByRole('switch', { name: 'Sofa lamp' }).click();
  await expect.poll(() => sofa.state.external).toMatchObject({ mode: 'EXT_UDP' });
  const microphone = page.getByRole('switch', { name: 'Music Sync' });
  await microphone.click();
  await expect.poll(() => sofa.musicColor).toMatch(/^#00/);
  const [red, green = 0, blue = 0] = sofa.musicColor!.match(/\w\w/g)!.map((hex) => Number.parseInt(hex, 16));
  expect(red).toBe(0);
  expect(blue / green).toBeCloseTo(0.93, 1);
  expect(bedside.musicColor).toBeNull();

  await unfold(button('Color Source'));
  await button('Own color').click();
  await button('Red').click();
  await button('Select').click();
  const reds = new Set<string | null>();
  await expect
    .poll(() => {
      if (/^#(?!00)..0000$/.test(sofa.musicColor ?? '')) reds.add(sofa.musicColor);
      return reds.size;
    })
    .toBeGreaterThan(1);

  expect(await isRecording(page)).toBe(true);
  phone.setNetwork({ type: 'cellular' });
  await page.getByText('No Wi-Fi').waitFor();
  await expect.poll(() => microphone.getAttribute('aria-checked')).toBe('false');
  expect(await isRecording(page)).toBe(false);
  phone.setNetwork({ type: 'wifi' });
  await expect.poll(() => microphone.isEnabled()).toBe(true);
  expect(await microphone.getAttribute('aria-checked')).toBe('false');

  sofa.journal.clear();
  await microphone.click();
  await sofa.journal.waitFor(({ what }) => what === 'music');
  await button('back').click();
  await page.getByRole('tab', { name: 'Settings' }).click();
  await page.getByText(app.home.cloud.demoAccount.email).click();
  await button('Log out').click();
  await button('Yes').click();
  await expect.poll(() => isRecording(page)).toBe(false);
  expect(errors).toEqual([]);
});
