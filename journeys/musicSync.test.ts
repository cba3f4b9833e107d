import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type AppUnderTest, startAppUnderTest } from './appUnderTest.ts';
import { logIn } from './logIn.ts';

const RATE = 48_000;
const SECONDS = 10;

/** A steady tone at full scale, which the browser plays again and again as its microphone. */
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
  for (let sample = 0; sample < samples; sample++)
    file.writeInt16LE(Math.round(32_000 * Math.sin((2 * Math.PI * hertz * sample) / RATE)), 44 + sample * 2);
  return file;
}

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

it('a lamp takes the colour of a tone, until the phone leaves the Wi-Fi', async () => {
  const { page, phone, errors } = await app.openPhone({ browser: { permissions: ['microphone'] } });
  await logIn(page, app.home.cloud.demoAccount);
  const [sofa, bedside] = ['Sofa lamp', 'Bedside lamp'].map(app.home.device);

  await page.getByRole('button', { name: 'Music Sync' }).click();
  await page.getByRole('button', { name: 'Party hard!' }).click();
  await page.getByRole('button', { name: 'Synced devices' }).click();
  await page.getByRole('switch', { name: 'Sofa lamp' }).click();
  await expect.poll(() => sofa!.state.external).toMatchObject({ mode: 'EXT_UDP' });
  const microphone = page.getByRole('switch', { name: 'Music Sync' });
  await microphone.click();

  await expect.poll(() => sofa!.musicColor).toMatch(/^#00/);
  const [red, green = 0, blue = 0] = sofa!.musicColor!.match(/\w\w/g)!.map((hex) => Number.parseInt(hex, 16));
  expect(red).toBe(0);
  expect(blue / green).toBeCloseTo(0.93, 1);
  expect(bedside!.musicColor).toBeNull();

  phone.setNetwork({ type: 'cellular' });
  await page.getByText('No Wi-Fi').waitFor();
  await expect.poll(() => microphone.getAttribute('aria-checked')).toBe('false');
  phone.setNetwork({ type: 'wifi' });
  await expect.poll(() => microphone.isEnabled()).toBe(true);
  expect(await microphone.getAttribute('aria-checked')).toBe('false');
  expect(errors).toEqual([]);
});
