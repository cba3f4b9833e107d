import { createSocket, type Socket } from 'node:dgram';
import { once } from 'node:events';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

// A phone broadcasts the colours of the music to all lamps.

const PORT = 50_123;
const FOLLOW_MUSIC = { external: { mode: 'EXT_UDP', port: PORT } };
const IGNORE_MUSIC = { external: { mode: 'EXT_OFF' } };
const TURQUOISE = '#004d47';

let home: TestHome;
let lamp: SimulatedDevice;
let phone: Socket;
beforeEach(async () => {
  home = await startTestHome();
  const phoneAddress = `${home.subnet}.202`;
  phone = await openBroadcastSocket(phoneAddress);
  lamp = home.device('Sofa lamp');
  for (const device of [lamp, home.device('Shelf strip')]) device.phones.add(phoneAddress); // others are ignored
});
afterEach(async () => {
  phone.close();
  await home.close();
});

/** Broadcasts turquoise until it has reached all lamps that listen. */
async function playMusicToAllListeners() {
  // The LED strip starts to listen last. Once it shows the colour, the lamp has got it, too.
  const strip = home.device('Shelf strip');
  strip.change(IGNORE_MUSIC); // so that it forgets an earlier colour
  strip.change(FOLLOW_MUSIC);
  const turquoiseMessage = Uint8Array.of(2, 5, 0x00, 0x4d, 0x47); // two fixed bytes, then the colour
  await expect
    .poll(() => {
      phone.send(turquoiseMessage, PORT, '127.255.255.255');
      return strip.musicColor;
    })
    .toBe(TURQUOISE);
}

it('a lamp that follows the music shows its colour, without reporting it', async () => {
  lamp.change(FOLLOW_MUSIC);
  const stateBefore = structuredClone(lamp.state);

  await playMusicToAllListeners();

  expect(lamp.musicColor).toBe(TURQUOISE);
  expect(lamp.state).toEqual(stateBefore);
});

it('a lamp ignores the music of an unknown phone', async () => {
  lamp.phones.clear();
  lamp.change(FOLLOW_MUSIC);

  await playMusicToAllListeners();

  expect(lamp.musicColor).toBeNull();
});

it('a lamp forgets the colour when it no longer follows the music', async () => {
  lamp.change(FOLLOW_MUSIC);
  await playMusicToAllListeners();
  expect(lamp.musicColor).toBe(TURQUOISE);

  lamp.change(IGNORE_MUSIC);

  expect(lamp.musicColor).toBeNull();
});

it('a lamp ignores the music once it no longer follows', async () => {
  lamp.change(FOLLOW_MUSIC);
  await playMusicToAllListeners();
  lamp.change(IGNORE_MUSIC);

  await playMusicToAllListeners();

  expect(lamp.musicColor).toBeNull();
});

it('a lamp doesn’t follow the music if only the port is set', async () => {
  lamp.change({ external: { port: PORT } });
  expect(lamp.state.external).toEqual({ mode: 'EXT_OFF', port: PORT });

  await playMusicToAllListeners();

  expect(lamp.musicColor).toBeNull();
});

it('a lamp gets no music while only the cloud can reach it', async () => {
  await lamp.atHome.unplug(); // cuts its link to the Wi-Fi, but not the one to the cloud
  lamp.change(FOLLOW_MUSIC);

  await playMusicToAllListeners();

  expect(lamp.musicColor).toBeNull();
});

async function openBroadcastSocket(address: string) {
  const socket = createSocket('udp4');
  socket.bind(0, address);
  await once(socket, 'listening');
  socket.setBroadcast(true);
  return socket;
}
