import makeMdns from 'multicast-dns';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { sendCommand } from '../testing/sendCommand.ts';
import { startBarePhone } from '../testing/startBarePhone.ts';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';
import { CipherChain } from './cipher.ts';
import type { SimulatedDevice } from './simulatedDevice.ts';

let home: TestHome;
const log = vi.fn();

beforeEach(async () => {
  home = await startTestHome({ log });
});
afterEach(() => home.close());

describe('a lamp of the first generation', () => {
  let lamp: SimulatedDevice;
  let phone: Awaited<ReturnType<typeof startBarePhone>>;

  beforeEach(async () => {
    lamp = home.device('Kitchen lamp');
    phone = await startBarePhone(`${home.subnet}.202`);
  });
  afterEach(() => phone.close());

  it('connects to a phone that broadcasts its id, and obeys', async () => {
    const ts = Date.now(); // apps add the time to all messages
    const connection = await phone.connect(lamp.record);
    expect(await connection.request({ type: 'request', ts })).toMatchObject({
      type: 'status',
      status: 'off',
    });

    const newState = { status: 'on', brightness: { percentage: 45 } };
    expect(await connection.request({ type: 'request', ts, ...newState })).toEqual({
      type: 'status',
      ...newState,
    });

    expect(lamp.state).toMatchObject(newState);
    expect(log).toHaveBeenLastCalledWith('Kitchen lamp: on, 45 %, 2700 K');
  });

  it('reports to the phone that its wall switch was pressed', async () => {
    const connection = await phone.connect(lamp.record);

    lamp.change({ status: 'on' });

    expect(await connection.next()).toEqual({ type: 'statechange', status: 'on' });
  });

  it('connects to a phone that answers its own broadcast after a power cut', async () => {
    const connection = await phone.connect(lamp.record);
    await lamp.unplug();
    await connection.closed;

    const broadcast = await phone.listenFor(lamp.record, lamp.address);
    await lamp.plugIn();
    const newConnection = await broadcast.connect();

    expect(await newConnection.request({ type: 'ping' })).toEqual({ type: 'pong' });
    expect(lamp.journal.list('ping')).toHaveLength(1);
  });
});

describe('a newer lamp', () => {
  const red = { red: 255, green: 0, blue: 0 };

  it('answers a request with everything that has changed', async () => {
    const answer = await sendCommand(home.device('Sofa lamp'), { type: 'request', status: 'on', color: red });

    expect(answer.body).toEqual({ type: 'status', status: 'on', color: red, mode: 'rgb' });
  });

  it('refuses a wrong access token', async () => {
    const lamp = home.device('Sofa lamp');

    const answer = await sendCommand(lamp, { type: 'request', status: 'on' }, { accessToken: 'guessed' });

    expect(answer.status).toBe(401);
    expect(lamp.state.status).toBe('off');
  });

  it('refuses invalid values', async () => {
    const answer = await sendCommand(home.device('Sofa lamp'), { type: 'request', brightness: 40 });

    expect(answer.body).toMatchObject({ type: 'error', error: 'Invalid value for brightness' });
  });

  it('announces its id and its encrypted state over mDNS', async () => {
    const { deviceId, address, record } = home.device('Sofa lamp');

    const announcement = await readAnnouncement(address);

    expect(announcement.localDeviceId).toBe(deviceId);
    const iv = Buffer.from('b0e2c51fa8d04bc2e91f5a03dcb8e4f1', 'hex');
    const state = new CipherChain(record.aesKey, iv).decrypt(Buffer.from(announcement.state!, 'base64'));
    expect(state.trim()).toBe('0;cct;255;255;255;2700;50');
  });
});

it('a purifier announces no state', async () => {
  expect(await readAnnouncement(home.device('Air purifier').address)).toMatchObject({ state: 'NA' });
});

it('a device can also be controlled through the cloud, which notices when it is unplugged', async () => {
  const lamp = home.device('Kitchen lamp');
  const { deviceId } = lamp;
  const events: object[] = [];
  home.cloud.devices.on('state', (device, state) => events.push({ deviceId: device.deviceId, state }));
  home.cloud.devices.on('connected', (device, connected) =>
    events.push({ deviceId: device.deviceId, connected }),
  );

  await home.cloud.devices.get(deviceId)!.command({ type: 'request', status: 'on' });
  await lamp.unplug();

  await expect(lamp.command({ type: 'ping' })).rejects.toThrow('not connected');
  expect(events).toEqual([
    { deviceId, state: { status: 'on' } },
    { deviceId, connected: false },
  ]);
});

it('a newer device also answers REST requests through the cloud', async () => {
  const strip = home.device('Shelf strip');

  const answer = await strip.rest({ path: 'system/info', method: 'GET' });

  expect(answer).toMatchObject({ status: 200, body: { device_id: strip.deviceId } });
});

/** Asks for all devices over mDNS. Resolves to the texts that the device at this address announces. */
async function readAnnouncement(address: string): Promise<Record<string, string>> {
  const mdns = makeMdns({ interface: '127.0.0.1', bind: '0.0.0.0' } as makeMdns.Options);
  const texts = new Promise<string[]>((resolve) => {
    mdns.on('response', ({ answers }) => {
      const isFromDevice = answers.some((answer) => answer.type === 'A' && answer.data === address);
      const announcement = answers.find((answer) => answer.type === 'TXT');
      if (isFromDevice && announcement) resolve((announcement.data as Buffer[]).map(String));
    });
  });
  mdns.query('_pmrrest._tcp.local', 'PTR');
  const fields = (await texts).map((text) => text.split(/=(.*)/s).slice(0, 2));
  mdns.destroy();
  return Object.fromEntries(fields);
}
