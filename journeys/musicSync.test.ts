import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { createTone } from './createTone.ts';
import { it } from './fixtures.ts';
import { playToMicrophone } from './playToMicrophone.ts';
import type { OpenPhone } from './testedApp.ts';

// With Music Sync, lamps follow the music that the phone hears. Here, it always hears the same tone, which is loud for a
// second, soft for a second, and so on. So a lamp that follows it becomes bright and dark in turn.

const PITCH_FOR_CYAN = 3072; // Hz
it.override('browserOptions', playToMicrophone(createTone(PITCH_FOR_CYAN)));
it.override('phoneOptions', {
  // So high that nothing has to be scrolled into view.
  browser: { permissions: ['microphone'], viewport: { width: 390, height: 1400 } },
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

it('the lamp can follow the music again after the phone has left the Wi-Fi', async ({ home, phone }) => {
  await startMusicSync(phone, { lamp: 'Sofa lamp' });
  await expectToFollowMusic(home, 'Sofa lamp', 'cyan');
  phone.setNetwork({ type: 'cellular' });
  await phone.expectText('No Wi-Fi');
  phone.setNetwork({ type: 'wifi' });
  await phone.expectSwitch('Music Sync', 'off');

  home.device('Sofa lamp').musicColor = null; // so that an earlier colour doesn't count below
  await phone.switch('Music Sync').click();

  await expectToFollowMusic(home, 'Sofa lamp', 'cyan');
});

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
  cyan: { bright: /^#00([9a-f].)\1$/, dark: '#004d4d' }, // #009090 or brighter
  red: { bright: /^#[9a-f].0000$/, dark: '#4d0000' }, // #900000 or brighter
};

/** Opens a section of the settings, and waits for its full height. Until then, the app ignores presses on its rows. */
async function unfold(section: Locator) {
  await section.click();
  await section.evaluate(async (title) => {
    const body = title.nextElementSibling as HTMLElement;
    while (body.offsetHeight < (body.firstElementChild as HTMLElement).offsetHeight)
      await new Promise(requestAnimationFrame);
  });
}
