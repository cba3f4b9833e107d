import type { Locator } from 'playwright-core';
import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { createTone } from './createTone.ts';
import { it } from './fixtures.ts';
import { playToMicrophone } from './playToMicrophone.ts';
import type { OpenPhone } from './testedApp.ts';

// While Music Sync is on, the phone listens to the music with its microphone, and sends lamps the colours for it. Here, the
// microphone hears a tone that is alternately loud and soft, for a second each.
const PITCH = 3000; // Hz, which the app shows as turquoise
it.override('browserOptions', playToMicrophone(createTone(PITCH)));
it.override('phoneOptions', {
  // The panel has many rows. On such a high page, none of them has to be scrolled into view.
  browser: { permissions: ['microphone'], viewport: { width: 390, height: 1400 } },
});

describe('a lamp that is synced with the music', () => {
  it('gets a colour for the pitch, and other lamps get none', async ({ home, phone }) => {
    await syncSofaLamp(phone, home);

    // Turquoise has 0.93 times as much blue as green. How much there is of both depends on the loudness.
    await expect.poll(() => musicColorOf(home, 'Sofa lamp')?.red).toBe(0);
    const { green, blue } = musicColorOf(home, 'Sofa lamp')!;
    expect(blue / green).toBeCloseTo(0.93, 1);
    expect(musicColorOf(home, 'Bedside lamp')).toBeNull();
  });

  it('shows a chosen colour, whose brightness follows the loudness', async ({ home, phone }) => {
    await syncSofaLamp(phone, home);
    await unfold(phone.button('Color Source'));
    await phone.press('Own color');
    await phone.press('Red');
    await phone.press('Select');

    const reds: number[] = []; // until the lamp has turned red, it still shows other colours, which don't count
    await expect
      .poll(() => {
        const { red, green, blue } = musicColorOf(home, 'Sofa lamp')!;
        if (green === 0 && blue === 0) reds.push(red);
        return Math.max(...reds) - Math.min(...reds);
      })
      .toBeGreaterThan(50); // between the bright red for the loud tone and the dark red for the soft one
  });
});

describe('the microphone', () => {
  it('is off after the phone has left the Wi-Fi, until the user starts Music Sync again', async ({
    home,
    phone,
  }) => {
    const { isRecording } = await watchMicrophone(phone);
    await syncSofaLamp(phone, home);
    expect(await isRecording()).toBe(true);

    phone.setNetwork({ type: 'cellular' });
    await phone.expectText('No Wi-Fi');
    await expect.poll(isRecording).toBe(false);

    phone.setNetwork({ type: 'wifi' });
    await phone.expectSwitch('Music Sync', 'off');
    expect(await isRecording()).toBe(false);

    const { journal } = home.device('Sofa lamp'); // everything that the lamp has received
    journal.clear();
    await phone.switch('Music Sync').click();
    await journal.waitFor(({ what }) => what === 'music');
    expect(await isRecording()).toBe(true);
  });

  it('is switched off by a logout', async ({ home, phone }) => {
    const { isRecording } = await watchMicrophone(phone);
    await syncSofaLamp(phone, home);
    expect(await isRecording()).toBe(true);

    await phone.goBack();
    await phone.openTab('Settings');
    await phone.text(home.cloud.demoAccount.email).click();
    await phone.press('Log out');
    await phone.press('Yes');

    await expect.poll(isRecording).toBe(false);
  });
});

/** Starts Music Sync with the sofa lamp, and waits until it shows the first colour. */
async function syncSofaLamp(phone: OpenPhone, home: Home) {
  const lamp = home.device('Sofa lamp');
  await phone.press('Music Sync');
  await phone.press('Party hard!'); // the app's name for the button that opens the panel
  await unfold(phone.button('Synced devices'));
  await phone.switch('Sofa lamp').click();
  const ACCEPTS_COLORS = { mode: 'EXT_UDP' };
  await expect.poll(() => lamp.state.external).toMatchObject(ACCEPTS_COLORS);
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

/** From now on, `isRecording` shows whether the page is using the microphone. */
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
