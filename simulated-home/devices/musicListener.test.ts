import { createSocket, type Socket } from 'node:dgram';
import { once } from 'node:events';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';

// A phone broadcasts the colours of the music. A lamp only accepts them from phones that it knows (`lamp.phones`).
//
// To prove that a lamp ignores a broadcast, the tests wait until the LED strip shows the colour. The strip gets each broadcast
// last, because it is always the last device to start listening.

const PORT = 50_123;
const BROADCAST_ADDRESS = '127.255.255.255';
/** The setting that makes a lamp follow the music. */
const FOLLOW_MUSIC = { external: { mode: 'EXT_UDP', port: PORT } };
const IGNORE_MUSIC = { external: { mode: 'EXT_OFF' } };

const TURQUOISE = '#004d47';
/** Two fixed bytes, then the colour. */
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
    lamp.change(FOLLOW_MUSIC);
    const stateBefore = structuredClone(lamp.state);

    await playMusicUntilStripShowsIt();

    await expect.poll(() => lamp.musicColor).toBe(TURQUOISE);
    expect(lamp.state).toEqual(stateBefore);
  });

  it('ignores the colours of an unknown phone', async () => {
    const lamp = home.device('Sofa lamp');
    expect(lamp.phones.has(phoneAddress)).toBe(false);
    lamp.change(FOLLOW_MUSIC);

    await playMusicUntilStripShowsIt();

    expect(lamp.musicColor).toBeNull();
  });

  it('ignores the music once it no longer follows', async () => {
    const lamp = home.device('Sofa lamp');
    lamp.phones.add(phoneAddress);
    lamp.change(FOLLOW_MUSIC);
    await playMusicUntilStripShowsIt();
    await expect.poll(() => lamp.musicColor).toBe(TURQUOISE);

    lamp.change(IGNORE_MUSIC);
    expect(lamp.musicColor).toBeNull();

    await playMusicUntilStripShowsIt();
    expect(lamp.musicColor).toBeNull();
  });

  it('gets no colours while only the cloud can reach it', async () => {
    const lamp = home.device('Sofa lamp');
    lamp.phones.add(phoneAddress);
    await lamp.atHome.unplug(); // cuts its link to the Wi-Fi, but not the one to the cloud
    lamp.change(FOLLOW_MUSIC);

    await playMusicUntilStripShowsIt();

    expect(lamp.musicColor).toBeNull();
  });
});

it('a lamp that is not set to follow the music ignores it', async () => {
  const lamp = home.device('Bedside lamp');
  lamp.phones.add(phoneAddress);
  lamp.change({ external: { port: PORT } }); // the port alone doesn't make it follow
  expect(lamp.state.external).toEqual({ mode: 'EXT_OFF', port: PORT });

  await playMusicUntilStripShowsIt();

  expect(lamp.musicColor).toBeNull();
});

/** Makes the LED strip listen, and broadcasts turquoise until the strip shows it. */
async function playMusicUntilStripShowsIt() {
  const strip = home.device('Shelf strip');
  strip.phones.add(phoneAddress);
  strip.change(IGNORE_MUSIC); // so that it forgets the colour of an earlier broadcast
  strip.change(FOLLOW_MUSIC);
  await expect
    .poll(() => {
      phone.send(turquoiseMessage, PORT, BROADCAST_ADDRESS);
      return strip.musicColor;
    })
    .toBe(TURQUOISE);
}
