import { createSocket, type Socket } from 'node:dgram';
import { once } from 'node:events';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

// While music plays, a phone broadcasts colours to all lamps.

const PORT = 50_123;
const FOLLOW_MUSIC = { external: { mode: 'EXT_UDP', port: PORT } };
const IGNORE_MUSIC = { external: { mode: 'EXT_OFF' } };
const TURQUOISE = '#004d47';

let home: SimulatedHome;
let phone: Socket;
let phoneAddress: string;
let lamp: SimulatedDevice;

beforeEach(async () => {
  home = await startSimulatedHome();
  phoneAddress = `${home.subnet}.202`;
  phone = createSocket('udp4');
  await once(phone.bind(0, phoneAddress), 'listening');
  phone.setBroadcast(true);
  lamp = home.device('Sofa lamp');
  lamp.phones.add(phoneAddress); // the phones that the lamp knows
});
afterEach(async () => {
  phone.close();
  await home.close();
});

it('a lamp that follows the music shows its colour, but doesn’t report it', async () => {
  lamp.change(FOLLOW_MUSIC);
  const reportedState = structuredClone(lamp.state);

  await broadcastToAllLamps(TURQUOISE);

  expect(lamp.musicColor).toBe(TURQUOISE);
  expect(lamp.state).toEqual(reportedState);
});

it('a lamp no longer shows the colour of the music once it gets a colour of its own', async () => {
  lamp.change(FOLLOW_MUSIC);
  await broadcastToAllLamps(TURQUOISE);
  expect(lamp.musicColor).toBe(TURQUOISE);

  lamp.change({ color: { red: 255, green: 0, blue: 0 } });

  expect(lamp.musicColor).toBeNull();
});

it.each([
  ['of a phone that it doesn’t know', () => lamp.phones.delete(phoneAddress)],
  // This cuts the lamp's link to the Wi-Fi, but not the one to the cloud.
  ['while only the cloud can reach it', () => lamp.atHome.unplug()],
])('a lamp ignores the music %s', async (_when, prepare) => {
  await prepare();
  lamp.change(FOLLOW_MUSIC);

  await broadcastToAllLamps(TURQUOISE);

  expect(lamp.musicColor).toBeNull();
});

it('a lamp ignores the music once it has stopped following it', async () => {
  lamp.change(FOLLOW_MUSIC);
  await broadcastToAllLamps(TURQUOISE);
  expect(lamp.musicColor).toBe(TURQUOISE);
  lamp.change(IGNORE_MUSIC);

  await broadcastToAllLamps(TURQUOISE);

  expect(lamp.musicColor).toBeNull();
});

it('a lamp doesn’t begin to follow the music when only the port is set', () => {
  expect(lamp.state.external).toEqual({ mode: 'EXT_OFF', port: 65_501 }); // the default

  lamp.change({ external: { port: PORT } });

  expect(lamp.state.external).toEqual({ mode: 'EXT_OFF', port: PORT });
});

/** Broadcasts the colour of the music until all lamps that follow it have received the colour. */
async function broadcastToAllLamps(color: string) {
  // An LED strip starts to receive the music only now. Once it shows the colour, all lamps have received it.
  const lastReceiver = home.device('Shelf strip');
  lastReceiver.phones.add(phoneAddress);
  lastReceiver.change(IGNORE_MUSIC); // so that it forgets an earlier colour
  lastReceiver.change(FOLLOW_MUSIC);

  const redGreenBlue = Buffer.from(color.slice(1), 'hex');
  await expect
    .poll(() => {
      phone.send(Uint8Array.of(2, 5, ...redGreenBlue), PORT, '127.255.255.255');
      return lastReceiver.musicColor;
    })
    .toBe(color);
}
