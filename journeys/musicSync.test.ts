import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { createTone } from './createTone.ts';
import { it } from './fixtures.ts';
import { playToMicrophone } from './playToMicrophone.ts';
import type { OpenPhone } from './testedApp.ts';

// With Music Sync, a lamp follows the music that the phone hears. Its colour depends on the pitch, and its
// brightness on the loudness. Here, the phone hears a single tone, which is loud and soft by turns.

const CYAN_PITCH = 3072; // Hz
const CYAN_WHILE_SOFT = '#004d4d';
it.override('browserOptions', playToMicrophone(createTone(CYAN_PITCH)));
it.override('phoneOptions', {
  // So high that nothing has to be scrolled into view.
  browser: { permissions: ['microphone'], viewport: { width: 390, height: 1400 } },
});

/** Starts Music Sync for the sofa lamp, and waits until the lamp shows a colour. */
async function syncSofaLamp(phone: OpenPhone, home: Home) {
  await phone.press('Music Sync');
  await phone.press('Party hard!'); // opens the settings of Music Sync
  await unfold(phone.button('Synced devices'));
  await phone.switch('Sofa lamp').click();
  await phone.switch('Music Sync').click();
  await expect.poll(() => home.device('Sofa lamp').musicColor).not.toBeNull();
}

it('only the synced lamp shows the colour of the pitch', async ({ home, phone }) => {
  await syncSofaLamp(phone, home);

  await expect.poll(() => home.device('Sofa lamp').musicColor).toBe(CYAN_WHILE_SOFT);
  expect(home.device('Bedside lamp').musicColor).toBeNull();
});

it('a chosen colour is bright for loud music, and dark for soft music', async ({ home, phone }) => {
  await syncSofaLamp(phone, home);

  await unfold(phone.button('Color Source'));
  await phone.press('Own color');
  await phone.press('Red');
  await phone.press('Select');

  const RED_WHILE_LOUD = /^#[9a-f].0000$/; // #900000 or brighter
  const RED_WHILE_SOFT = '#4d0000';
  await expect.poll(() => home.device('Sofa lamp').musicColor).toMatch(RED_WHILE_LOUD);
  await expect.poll(() => home.device('Sofa lamp').musicColor).toBe(RED_WHILE_SOFT);
});

it('the lamp can follow the music again after the phone has left the Wi-Fi', async ({ home, phone }) => {
  const lamp = home.device('Sofa lamp');
  await syncSofaLamp(phone, home);
  phone.setNetwork({ type: 'cellular' });
  await phone.expectText('No Wi-Fi');
  phone.setNetwork({ type: 'wifi' });
  await phone.expectSwitch('Music Sync', 'off');
  lamp.musicColor = null; // forgets the colour from before

  await phone.switch('Music Sync').click();

  await expect.poll(() => lamp.musicColor).toBe(CYAN_WHILE_SOFT);
});

/** Opens a section of the settings, and waits for its full height. Until then, the app ignores presses on its rows. */
async function unfold(section: Locator) {
  await section.click();
  await section.evaluate(async (title) => {
    const body = title.nextElementSibling as HTMLElement;
    while (body.offsetHeight < (body.firstElementChild as HTMLElement).offsetHeight)
      await new Promise(requestAnimationFrame);
  });
}
