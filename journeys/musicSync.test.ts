import { rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { afterAll, beforeAll, describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

// With Music Sync, lamps follow the music that the phone hears. Here, it always hears a tone whose pitch stands for cyan. The
// tone is loud for a second, soft for a second, and so on, so a lamp that follows it becomes bright and dark in turn.

const toneFile = join(tmpdir(), `tone-${process.pid}.wav`);
beforeAll(() => writeFileSync(toneFile, createTone()));
afterAll(() => rmSync(toneFile));

it.override('browserOptions', {
  isComplete: true, // only the complete browser can record sound
  args: [
    '--use-fake-device-for-media-stream',
    `--use-file-for-fake-audio-capture=${toneFile}`,
    '--autoplay-policy=no-user-gesture-required',
  ],
});
it.override('appOptions', {
  page: {
    permissions: ['microphone'],
    viewport: { width: 390, height: 1400 }, // so high that nothing has to be scrolled into view
  },
});

it('the synced lamp follows the music in the colour of its pitch, and other lamps don’t', async ({
  home,
  phone,
}) => {
  await startMusicSync(phone, { lamp: 'Sofa lamp' });

  await expectToFollowMusic(home, 'Sofa lamp', 'cyan');
  expect(home.device('Bedside lamp').musicColor).toBeNull();
});

it('the lamp follows the music in red after the user has chosen that colour', async ({ home, phone }) => {
  await startMusicSync(phone, { lamp: 'Sofa lamp' });
  await expectToFollowMusic(home, 'Sofa lamp', 'cyan');

  await unfold(phone.button('Color Source'));
  await phone.press('Own color');
  await phone.press('Red');
  await phone.press('Select');

  await expectToFollowMusic(home, 'Sofa lamp', 'red');
});

// The phone must not listen for longer than necessary.
describe('the microphone', () => {
  it('goes off when the phone leaves the Wi-Fi, until the user starts Music Sync again', async ({
    home,
    phone,
  }) => {
    await watchMicrophone(phone);
    await startMusicSync(phone, { lamp: 'Sofa lamp' });
    await expectToFollowMusic(home, 'Sofa lamp', 'cyan');
    expect(await isRecording(phone)).toBe(true);

    phone.setNetwork({ type: 'cellular' });
    await phone.expectText('No Wi-Fi');
    await expect.poll(() => isRecording(phone)).toBe(false);

    phone.setNetwork({ type: 'wifi' });
    await phone.expectSwitch('Music Sync', 'off');
    expect(await isRecording(phone)).toBe(false);

    home.device('Sofa lamp').musicColor = null; // so that an earlier colour doesn't count below
    await phone.switch('Music Sync').click();
    await expectToFollowMusic(home, 'Sofa lamp', 'cyan');
  });

  it('is switched off by a logout', async ({ home, phone }) => {
    await watchMicrophone(phone);
    await startMusicSync(phone, { lamp: 'Sofa lamp' });
    await expect.poll(() => isRecording(phone)).toBe(true);

    await phone.press('back');
    await phone.tab('Settings').click();
    await phone.text(home.cloud.demoAccount.email).click(); // opens the profile
    await phone.press('Log out');
    await phone.press('Yes');

    await expect.poll(() => isRecording(phone)).toBe(false);
  });
});

/** Creates a WAV file with a second of a loud tone, and a second of the same tone at a low volume. */
function createTone(): Buffer {
  const HERTZ = 3072;
  const SAMPLES_PER_SECOND = 16_000;
  const samples = Int16Array.from({ length: 2 * SAMPLES_PER_SECOND }, (_, index) => {
    const volume = index < SAMPLES_PER_SECOND ? 32_000 : 6000;
    return volume * Math.sin((2 * Math.PI * HERTZ * index) / SAMPLES_PER_SECOND);
  });

  const header = Buffer.alloc(44);
  header.write('RIFF');
  header.writeUInt32LE(header.length - 8 + samples.byteLength, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16); // the length of the format, which follows
  header.writeUInt16LE(1, 20); // uncompressed
  header.writeUInt16LE(1, 22); // one channel
  header.writeUInt32LE(SAMPLES_PER_SECOND, 24);
  header.writeUInt32LE(2 * SAMPLES_PER_SECOND, 28); // bytes per second
  header.writeUInt16LE(2, 32); // bytes per sample
  header.writeUInt16LE(16, 34); // bits per sample
  header.write('data', 36);
  header.writeUInt32LE(samples.byteLength, 40);
  return Buffer.concat([header, Buffer.from(samples.buffer)]);
}

async function startMusicSync(phone: OpenPhone, { lamp }: { lamp: string }) {
  await phone.press('Music Sync');
  await phone.press('Party hard!'); // opens the settings of Music Sync
  await unfold(phone.button('Synced devices'));
  await phone.switch(lamp).click();
  await phone.switch('Music Sync').click();
}

/** Waits until the lamp has become bright and then dark in this colour. */
async function expectToFollowMusic(home: Home, lamp: string, color: keyof typeof COLORS) {
  const { bright, dark } = COLORS[color];
  await expect.poll(() => home.device(lamp).musicColor).toMatch(bright);
  await expect.poll(() => home.device(lamp).musicColor).toBe(dark);
}

const COLORS = {
  cyan: { bright: /^#00([9a-f].)\1$/, dark: '#004d4d' }, // #009090 to #00ffff, with as much green (\1) as blue
  red: { bright: /^#[9a-f].0000$/, dark: '#4d0000' }, // #900000 to #ff0000
};

/** Opens a section of the settings, and waits for its full height. Until then, the app ignores presses on its rows. */
async function unfold(section: Locator) {
  await section.click();
  const hiddenHeight = () =>
    section.evaluate((title) => {
      const body = title.nextElementSibling as HTMLElement;
      return (body.firstElementChild as HTMLElement).offsetHeight - body.offsetHeight;
    });
  await expect.poll(hiddenHeight, { message: 'hidden pixels of the section' }).toBeLessThanOrEqual(0);
}

declare global {
  interface Window {
    microphone?: MediaStreamTrack;
  }
}

/** Keeps the microphone that the app opens next in `window.microphone`. */
async function watchMicrophone({ page }: OpenPhone) {
  await page.evaluate(() => {
    const media = navigator.mediaDevices;
    const listen = media.getUserMedia.bind(media);
    media.getUserMedia = async (constraints) => {
      const stream = await listen(constraints);
      window.microphone = stream.getAudioTracks()[0];
      return stream;
    };
  });
}

function isRecording({ page }: OpenPhone) {
  return page.evaluate(() => window.microphone?.readyState === 'live');
}
