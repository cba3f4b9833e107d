import { describe, expect } from 'vitest';
import type { Home } from '../simulated-home/home.ts';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

/** Older lamps connect to the phone, newer ones answer its requests. */
const OLDER_AND_NEWER_LAMP = ['Kitchen lamp', 'Sofa lamp'];

describe('a phone that loses its network', () => {
  it('reaches neither lamps nor the cloud', async ({ home, phone }) => {
    for (const lamp of OLDER_AND_NEWER_LAMP) await phone.expectSwitch(lamp, 'off');

    phone.setNetwork({ type: 'none' });
    // Presses the switches even if the app has already disabled them.
    for (const lamp of OLDER_AND_NEWER_LAMP) await phone.switch(lamp).click({ force: true });

    for (const lamp of OLDER_AND_NEWER_LAMP) await phone.expectSwitch(lamp, 'disabled');
    await expect.poll(() => countChannelsToCloud(home, phone)).toBe(0);
    for (const lamp of OLDER_AND_NEWER_LAMP) expect(home.device(lamp).state.status).toBe('off');
  });

  it('reaches both again once it has one', async ({ home, phone }) => {
    phone.setNetwork({ type: 'none' });
    for (const lamp of OLDER_AND_NEWER_LAMP) await phone.expectSwitch(lamp, 'disabled');

    phone.setNetwork({ type: 'wifi' });

    for (const lamp of OLDER_AND_NEWER_LAMP) {
      await phone.expectSwitch(lamp, 'off');
      await phone.switch(lamp).click();
      await expect.poll(() => home.device(lamp).state.status).toBe('on');
    }
    await expect.poll(() => countChannelsToCloud(home, phone)).toBe(1);
  });
});

/** Counts the phone's live channels, through which the cloud reports changes. */
async function countChannelsToCloud({ cloud }: Home, { url }: OpenPhone) {
  const channels = await cloud.io.fetchSockets();
  return channels.filter(({ handshake }) => handshake.headers.origin === new URL(url).origin).length;
}
