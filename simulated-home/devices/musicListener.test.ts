import { afterEach, beforeEach, expect, it } from 'vitest';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';
import { openMusicPhone } from './testing/musicPhone.ts';

// While music plays, a phone broadcasts colours to all lamps.

const PORT = 50_123;
const FOLLOW_MUSIC = { external: { mode: 'EXT_UDP', port: PORT } };
const IGNORE_MUSIC = { external: { mode: 'EXT_OFF' } };
const TURQUOISE = '#004d47';

let home: TestHome;
let phone: Awaited<ReturnType<typeof openMusicPhone>>;
let lamp: SimulatedDevice;

beforeEach(async () => {
  home = await startTestHome();
  phone = await openMusicPhone(home, PORT);
  lamp = home.device('Sofa lamp');
  lamp.phones.add(phone.address); // the phones that the lamp knows
});
afterEach(async () => {
  phone.close();
  await home.close();
});

it('a lamp that follows the music shows its colour, but doesn’t report it', async () => {
  lamp.change(FOLLOW_MUSIC);
  const reportedState = structuredClone(lamp.state);

  await phone.broadcastToAllLamps(TURQUOISE);

  expect(lamp.musicColor).toBe(TURQUOISE);
  expect(lamp.state).toEqual(reportedState);
});

it('a lamp ignores the music of an unknown phone', async () => {
  lamp.phones.delete(phone.address);
  lamp.change(FOLLOW_MUSIC);

  await phone.broadcastToAllLamps(TURQUOISE);

  expect(lamp.musicColor).toBeNull();
});

it('a lamp forgets the colour when it stops following the music', async () => {
  lamp.change(FOLLOW_MUSIC);
  await phone.broadcastToAllLamps(TURQUOISE);
  expect(lamp.musicColor).toBe(TURQUOISE);

  lamp.change(IGNORE_MUSIC);

  expect(lamp.musicColor).toBeNull();
});

it('a lamp that has stopped following the music ignores new colours', async () => {
  lamp.change(FOLLOW_MUSIC);
  await phone.broadcastToAllLamps(TURQUOISE);
  lamp.change(IGNORE_MUSIC);

  await phone.broadcastToAllLamps(TURQUOISE);

  expect(lamp.musicColor).toBeNull();
});

it('a lamp doesn’t follow the music if only the port is set', async () => {
  lamp.change({ external: { port: PORT } });
  expect(lamp.state.external).toEqual({ mode: 'EXT_OFF', port: PORT });

  await phone.broadcastToAllLamps(TURQUOISE);

  expect(lamp.musicColor).toBeNull();
});

it('a lamp gets no music while only the cloud can reach it', async () => {
  await lamp.atHome.unplug(); // cuts its link to the Wi-Fi, but not the one to the cloud
  lamp.change(FOLLOW_MUSIC);

  await phone.broadcastToAllLamps(TURQUOISE);

  expect(lamp.musicColor).toBeNull();
});
