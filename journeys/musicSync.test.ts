import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { afterAll, describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import type { OpenPhone } from './appUnderTest.ts';
import { createTone } from './createTone.ts';
import { it } from './fixtures.ts';

// The browser repeats this tone as the input of its microphone.
const folder = mkdtempSync(join(tmpdir(), 'tone-'));
const tone = join(folder, 'tone.wav');
writeFileSync(tone, createTone(3000));
afterAll(() => rmSync(folder, { recursive: true }));

it.override('browserArguments', [
  '--use-fake-device-for-media-stream',
  `--use-file-for-fake-audio-capture=${tone}`,
  '--autoplay-policy=no-user-gesture-required',
]);
it.override('phoneOptions', {
  browser: { permissions: ['microphone'], viewport: { width: 390, height: 1400 } },
});

describe('a lamp that is synced with the music', () => {
  it('gets a colour for the pitch, and other lamps get none', async ({ home, phone }) => {
    await syncSofaLamp(phone, home);

    // 3000 Hz are shown as turquoise.
    await expect.poll(() => musicColorOf(home, 'Sofa lamp')?.red).toBe(0);
    const { green, blue } = musicColorOf(home, 'Sofa lamp')!;
    expect(blue / green).toBeCloseTo(0.93, 1);
    expect(musicColorOf(home, 'Bedside lamp')).toBeNull();
  });

  it('is darker while the music is soft, if it has a colour of its own', async ({ home, phone }) => {
    await syncSofaLamp(phone, home);

    await unfold(phone.button('Color Source'));
    await phone.press('Own color');
    await phone.press('Red');
    await phone.press('Select');

    const shadesOfRed = new Set<number>();
    await expect
      .poll(() => {
        const { red, green, blue } = musicColorOf(home, 'Sofa lamp')!;
        if (red > 0 && green === 0 && blue === 0) shadesOfRed.add(red);
        return shadesOfRed.size;
      })
      .toBeGreaterThan(1);
  });
});

it('the microphone is switched off when the phone leaves the Wi-Fi or the user logs out', async ({
  home,
  phone,
}) => {
  const { journal } = home.device('Sofa lamp');
  const { isRecording } = await watchMicrophone(phone);
  await syncSofaLamp(phone, home);
  expect(await isRecording()).toBe(true);

  phone.setNetwork({ type: 'cellular' });
  await phone.expectText('No Wi-Fi');
  await expect.poll(isRecording).toBe(false);

  phone.setNetwork({ type: 'wifi' });
  await phone.expectSwitch('Music Sync', 'off');
  expect(await isRecording()).toBe(false);

  journal.clear();
  await phone.switch('Music Sync').click();
  await journal.waitFor(({ what }) => what === 'music');
  expect(await isRecording()).toBe(true);

  await phone.goBack();
  await phone.openTab('Settings');
  await phone.text(home.cloud.demoAccount.email).click();
  await phone.press('Log out');
  await phone.press('Yes');
  await expect.poll(isRecording).toBe(false);
});

/** Syncs the sofa lamp, and waits until it shows the first colour. */
async function syncSofaLamp(phone: OpenPhone, home: Home) {
  const lamp = home.device('Sofa lamp');
  await phone.press('Music Sync');
  await phone.press('Party hard!');
  await unfold(phone.button('Synced devices'));
  await phone.switch('Sofa lamp').click();
  await expect.poll(() => lamp.state.external).toMatchObject({ mode: 'EXT_UDP' });
  await phone.switch('Music Sync').click();
  await expect.poll(() => lamp.musicColor).not.toBeNull();
}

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

function musicColorOf(home: Home, lamp: string) {
  const { musicColor } = home.device(lamp);
  if (!musicColor) return null;
  const [red, green, blue] = musicColor.match(/\w\w/g)!.map((hex) => Number.parseInt(hex, 16));
  return { red: red!, green: green!, blue: blue! };
}

declare global {
  interface Window {
    microphone?: MediaStreamTrack;
  }
}

/** Lets the test see whether the browser is recording. */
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
  return { isRecording: () => page.evaluate(() => window.microphone?.readyState === 'live') };
}
