import { createSocket, type Socket } from 'node:dgram';
import { once } from 'node:events';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';

const PORT = 50_123;
const TURQUOISE = '#004d47';
const turquoiseMessage = Uint8Array.of(2, 5, 0x00, 0x4d, 0x47);

let home: TestHome;
let phone: Socket;
let phoneAddress: string;

beforeEach(async () => {
  home = await startTestHome();
  phoneAddress = `${home.subnet}.202`;
  phone = createSocket('udp4');
  phone.bind(0, phoneAddress);
  await once(phone, 'listening');
  phone.setBroadcast(true);
});
afterEach(async () => {
  phone.close();
  await home.close();
});

describe('a lamp that is set to follow the music', () => {
  it('shows the colour that its phone sends, without reporting it', async () => {
    const lamp = home.device('Sofa lamp');
    lamp.phones.add(phoneAddress);
    lamp.change({ external: { mode: 'EXT_UDP', port: PORT } });
    const { state } = lamp;

    await playMusic();

    await expect.poll(() => lamp.musicColor).toBe(TURQUOISE);
    expect(lamp.state).toEqual(state);
  });

  it('ignores the colours of an unknown phone', async () => {
    const lamp = home.device('Sofa lamp');
    lamp.change({ external: { mode: 'EXT_UDP', port: PORT } });

    await playMusic();

    expect(lamp.musicColor).toBeNull();
  });

  it('ignores the music once it no longer follows', async () => {
    const lamp = home.device('Sofa lamp');
    lamp.phones.add(phoneAddress);
    lamp.change({ external: { mode: 'EXT_UDP', port: PORT } });
    await playMusic();
    await expect.poll(() => lamp.musicColor).toBe(TURQUOISE);

    lamp.change({ external: { mode: 'EXT_OFF' } });
    expect(lamp.musicColor).toBeNull();

    await playMusic();
    expect(lamp.musicColor).toBeNull();
  });

  it('gets no colours while its links at home are cut, even if the cloud sets it to follow', async () => {
    const lamp = home.device('Sofa lamp');
    lamp.phones.add(phoneAddress);
    await lamp.atHome.unplug();
    lamp.change({ external: { mode: 'EXT_UDP', port: PORT } });

    await playMusic();

    expect(lamp.musicColor).toBeNull();
  });
});

it('a lamp that is not set to follow the music ignores it', async () => {
  const lamp = home.device('Bedside lamp');
  lamp.phones.add(phoneAddress);
  lamp.change({ external: { port: PORT } });
  expect(lamp.state.external).toEqual({ mode: 'EXT_OFF', port: PORT });

  await playMusic();

  expect(lamp.musicColor).toBeNull();
});

/**
 * Sends a colour to all lamps until the strip shows it. The strip is the last lamp that starts to listen, so the others
 * have received the colour as well.
 */
async function playMusic() {
  const strip = home.device('Shelf strip');
  strip.phones.add(phoneAddress);
  strip.change({ external: { mode: 'EXT_OFF' } });
  strip.change({ external: { mode: 'EXT_UDP', port: PORT } });
  await expect
    .poll(() => {
      phone.send(turquoiseMessage, PORT, '127.255.255.255');
      return strip.musicColor;
    })
    .toBe(TURQUOISE);
}
