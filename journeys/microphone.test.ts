import { expect } from 'vitest';
import { createTone } from './createTone.ts';
import { it } from './fixtures.ts';
import { playToMicrophone } from './playToMicrophone.ts';
import type { OpenPhone } from './testedApp.ts';

// With Music Sync, lamps follow the music that the phone hears. The phone must not listen for longer than necessary.

const ANY_PITCH = 440; // Hz
it.override('browserOptions', playToMicrophone(createTone(ANY_PITCH)));
it.override('phoneOptions', { browser: { permissions: ['microphone'] } });

/** Starts Music Sync, which switches the microphone on. */
async function startMusicSync(phone: OpenPhone) {
  await watchMicrophone(phone);
  await phone.press('Music Sync');
  await phone.press('Party hard!'); // opens the settings of Music Sync
  await phone.switch('Music Sync').click();
  await expect.poll(() => isRecording(phone)).toBe(true);
}

it('the microphone stays off after the phone has left the Wi-Fi', async ({ phone }) => {
  await startMusicSync(phone);

  phone.setNetwork({ type: 'cellular' });
  await phone.expectText('No Wi-Fi');
  await expect.poll(() => isRecording(phone)).toBe(false);

  phone.setNetwork({ type: 'wifi' });
  await phone.expectSwitch('Music Sync', 'off');
  expect(await isRecording(phone)).toBe(false);
});

it('a logout switches the microphone off', async ({ home, phone }) => {
  await startMusicSync(phone);

  await phone.goBack();
  await phone.openTab('Settings');
  await phone.text(home.cloud.demoAccount.email).click(); // opens the profile
  await phone.press('Log out');
  await phone.press('Yes');

  await expect.poll(() => isRecording(phone)).toBe(false);
});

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
