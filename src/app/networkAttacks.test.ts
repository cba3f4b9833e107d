import { randomBytes } from 'node:crypto';
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import { connect, createServer as createTcpServer } from 'node:net';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import { EncryptedLink } from '../../simulated-home/devices/encryptedLink';
import { encodeFrame, FrameReader, FrameType } from '../../simulated-home/devices/frames';
import { MdnsResponder } from '../../simulated-home/devices/mdnsResponder';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { startTestApp, type TestApp } from './testing/startTestApp';

let home: TestHome;
let app: TestApp;
/** An address in the home that none of its devices uses. */
let unusedAddress: string;

beforeAll(async () => {
  home = await startTestHome();
  unusedAddress = home.device('Kitchen lamp').address.replace(/\d+$/, '66');
  app = await startTestApp({ cloudUrl: home.cloud.url, homeUrl: home.controlUrl });
  Object.assign(app.connectionTimeouts, {
    returnCheck: 1000,
    call: 300,
    callAfterReturn: 300,
    linkCheck: 600_000,
    relaySuspicion: 2000,
  });
  await app.logIn(home.cloud.demoAccount);
  app.connectDevices();
  for (const name of ['Kitchen lamp', 'Dining lamp'])
    await vi.waitFor(() =>
      expect(linkOf(home.device(name))).toMatchObject({ type: 'local', status: 'connected' }),
    );
});
const ending: (() => unknown)[] = [];
afterEach(async () => {
  for (const end of ending.splice(0).reverse()) await end();
});
afterAll(async () => {
  await app.close();
  await home.close();
});

const linkOf = ({ deviceId }: SimulatedDevice) => app.connectionOf(deviceId);

/** Connects to the app from an unused address, and claims to be the lamp. */
async function connectAsLamp(lamp: SimulatedDevice, options: { aesKey: string; delay?: number }) {
  const socket = connect({ host: app.phone.address, port: 3333, localAddress: unusedAddress });
  ending.push(() => socket.destroy());
  socket.on('error', () => {}); // "close" follows
  await once(socket, 'connect');
  const link = new EncryptedLink({
    ident: { unit_id: lamp.deviceId, fw_version: 'V9.9.9.999' },
    aesKey: options.aesKey,
    createIvHalf: () => randomBytes(8),
    send: (bytes) => socket.write(bytes),
    onMessage: ({ type }) => {
      const answer = type === 'ping' ? { type: 'pong' } : { type: 'status', status: 'off' };
      setTimeout(() => link.send(answer), options.delay ?? 0);
    },
  });
  socket.on('data', (bytes) => {
    try {
      link.receive(bytes);
    } catch {
      // The stranger doesn't have the key to decrypt this.
    }
  });
  return socket;
}

describe('at the app’s own port', () => {
  it('a stranger changes nothing, and the lamp still follows commands', async () => {
    const lamp = home.device('Kitchen lamp');
    const before = linkOf(lamp);
    const { firmwareVersion } = app.store.getState().devices[lamp.deviceId]!;
    const socket = await connectAsLamp(lamp, { aesKey: randomBytes(16).toString('hex') });
    await once(socket, 'data');
    const falseStatus = JSON.stringify({ type: 'status', status: 'on', brightness: { percentage: 1 } });
    const timer = setInterval(
      () => socket.write(encodeFrame(FrameType.plain, Buffer.from(falseStatus))),
      200,
    );
    ending.push(() => clearInterval(timer));

    await linkOf(lamp)!.client!.send({ type: 'request', brightness: { percentage: 64 } });
    await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 64 }));
    await vi.waitFor(() => expect(socket.closed).toBe(true)); // the stranger hasn't proved the key in time
    expect(linkOf(lamp)).toBe(before);
    expect(app.stateOf(lamp.deviceId)).toMatchObject({ brightness: { percentage: 64 } });
    expect(app.store.getState().devices[lamp.deviceId]).toMatchObject({ firmwareVersion });
  });

  it.each([
    ['answers at once', 0],
    ['takes a while to answer', 1500],
  ])('a lamp that %s from a new address is accepted, although its old link looks alive', async (_, delay) => {
    const lamp = home.device('Kitchen lamp');
    await vi.waitFor(() => expect(linkOf(lamp)).toMatchObject({ ipAddress: lamp.address }));
    lamp.atHome.faults.freeze();
    ending.push(() => lamp.atHome.faults.thaw());
    await connectAsLamp(lamp, { aesKey: lamp.record.aesKey, delay });
    const moved = { type: 'local', status: 'connected', ipAddress: unusedAddress };
    await vi.waitFor(() => expect(linkOf(lamp)).toMatchObject(moved));
    expect(app.store.getState().devices[lamp.deviceId]).toMatchObject({ firmwareVersion: 'V9.9.9.999' });
  });
});

describe('a relay that calls a lamp as phones do, and connects to the phone in its name', () => {
  const lamp = () => home.device('Kitchen lamp');
  const atHome = () => ({ type: 'local', status: 'connected', ipAddress: lamp().address });

  /**
   * Starts a relay between lamp and phone. It forwards everything until the lamp has proved that it has the key, and
   * then withholds what the phone sends. It forwards the proof once `release` has resolved.
   */
  async function startRelay(place = unusedAddress, release?: Promise<unknown>) {
    const attempts = { ended: 0 };
    const server = createTcpServer((lampEnd) => {
      const phoneEnd = connect({ host: app.phone.address, port: 3333, localAddress: place });
      const [fromLamp, fromPhone] = [new FrameReader(), new FrameReader()];
      let isProven = false;
      lampEnd.on('data', async (bytes) => {
        const isProof = fromLamp.push(bytes).some(({ type }) => type === FrameType.encrypted);
        if (isProof) await release;
        phoneEnd.write(bytes);
        isProven ||= isProof;
      });
      phoneEnd.on('data', (bytes) => {
        for (const { type, payload } of fromPhone.push(bytes))
          if (isProven) phoneEnd.write(encodeFrame(FrameType.plain, Buffer.from('{"type":"pong"}')));
          else lampEnd.write(encodeFrame(type, payload));
      });
      for (const [one, other] of [
        [lampEnd, phoneEnd],
        [phoneEnd, lampEnd],
      ] as const) {
        one.on('error', () => {}); // "close" follows
        one.on('close', () => other.destroy());
      }
      phoneEnd.on('close', () => {
        if (isProven) attempts.ended++;
      });
      ending.push(() => lampEnd.destroy());
    });
    server.listen(3333, place);
    const caller = createSocket({ type: 'udp4', reuseAddr: true });
    caller.bind(0, place);
    await Promise.all([once(server, 'listening'), once(caller, 'listening')]);
    caller.setBroadcast(true);
    const call = () => caller.send(`PMR-SYN;${lamp().deviceId}`, 2222, '127.255.255.255');
    const timer = setInterval(call, 20);
    ending.push(
      () => clearInterval(timer),
      () => caller.close(),
      () => server.close(),
    );
    return attempts;
  }

  async function setBrightness(percentage: number): Promise<void> {
    await linkOf(lamp())!.client!.send({ type: 'request', brightness: { percentage } });
    await vi.waitFor(() => expect(lamp().state.brightness).toEqual({ percentage }));
  }

  const untilOnCloudRoute = () =>
    vi.waitFor(() => expect(linkOf(lamp())).toMatchObject({ type: 'cloud', status: 'connected' }), 5_000);

  beforeEach(() => vi.waitFor(() => expect(linkOf(lamp())).toMatchObject(atHome()), 10_000));

  it.each([
    ['while the lamp is linked', 31, async () => void (await startRelay())],
    [
      'before the lamp connects',
      32,
      async () => {
        app.store.dispatch(appActions.setCloudOnly(true));
        linkOf(lamp())?.client?.disconnect();
        await startRelay();
        app.store.dispatch(appActions.setCloudOnly(false));
      },
    ],
  ])('withholds no commands %s, because the app then uses the cloud', async (_, percentage, attack) => {
    await attack();
    await untilOnCloudRoute();
    await setBrightness(percentage);
  });

  it('withholds no commands from two addresses either, even if the second proves itself later', async () => {
    const second = await startRelay(unusedAddress.replace(/\d+$/, '65'), untilOnCloudRoute());
    await startRelay();
    await untilOnCloudRoute();
    await vi.waitFor(() => expect(second.ended).toBeGreaterThan(0), 5_000);
    expect(linkOf(lamp())).toMatchObject({ type: 'cloud' });
  });

  it('changes nothing if the cloud can’t reach the lamp', async () => {
    const { cloudDeviceId } = lamp().record;
    home.cloud.faults.add({ what: `GET /device/${cloudDeviceId}/ping`, status: 504 });
    ending.push(() => home.cloud.faults.clear());
    const before = linkOf(lamp());
    const attempts = await startRelay();
    await vi.waitFor(() => expect(attempts.ended).toBeGreaterThan(1), 5_000);
    expect(linkOf(lamp())).toBe(before);
    await setBrightness(33);
  });
});

/** Starts a server that claims to be a device. Returns the tokens that it is sent. */
async function startFakeDevice(address: string, deviceId: string): Promise<string[]> {
  const tokens: string[] = [];
  const server: Server = createServer(({ headers }, response) => {
    tokens.push(headers.authorization ?? '');
    const isKnown = home.devices.some((device) => device.deviceId === deviceId);
    response.writeHead(isKnown ? 200 : 401, { 'Content-Type': 'application/json' });
    response.end(JSON.stringify({ type: 'pong', device_id: deviceId }));
  });
  server.listen(3333, address);
  await once(server, 'listening');
  ending.push(() => {
    server.closeAllConnections();
    server.close();
  });
  return tokens;
}

/** Announces that the device is at this address. */
function announce(device: SimulatedDevice, address: string): void {
  const announcer = new MdnsResponder();
  ending.push(() => announcer.close());
  announcer.add(device.deviceId, () => ({
    host: `x${device.deviceId}`,
    address,
    port: 3333,
    txt: { localDeviceId: device.deviceId, productName: device.productId, state: 'no state of this lamp' },
  }));
}

describe('a lamp announced at a new address', () => {
  const lamp = () => home.device('Dining lamp');

  it.each([
    ['still answers at the old one', () => lamp().deviceId, false],
    ['has left the old one to another device', () => 'another', true],
    ['has left the old one', () => undefined, true],
  ])('is accepted there only if it has moved: it %s', async (_, findOccupant, hasMoved) => {
    await lamp().atHome.unplug();
    await linkOf(lamp())?.client?.ping();
    await vi.waitFor(() => expect(linkOf(lamp())).toMatchObject({ type: 'cloud', status: 'connected' }));
    app.store.dispatch(
      app.clientActions.setClientIP({ localDeviceId: lamp().deviceId, connectionIP: lamp().address }),
    );
    const occupant = findOccupant();
    if (occupant) await startFakeDevice(lamp().address, occupant);
    const tokens = await startFakeDevice(unusedAddress, lamp().deviceId);
    announce(lamp(), unusedAddress);
    const { address } = lamp();
    ending.push(() => Object.assign(lamp(), { address }));
    const ipAddress = hasMoved ? unusedAddress : address;
    lamp().address = ipAddress; // the address that the lamp reports to the cloud
    await vi.waitFor(() => expect(linkOf(lamp())).toMatchObject({ type: 'local', ipAddress }));
    expect(tokens.length > 0).toBe(hasMoved);
  });
});

it('a login sends no token to a stranger that announces all devices', async () => {
  const newer = home.devices.filter(({ record }) => record.hardwareRevision !== '1');
  for (const device of newer) await device.atHome.plugIn();
  app.logOut();
  // An address that no lamp has ever had: this phone may still send requests to a lamp's last address.
  const place = unusedAddress.replace(/\d+$/, '67');
  const tokens = await startFakeDevice(place, newer[0]!.deviceId);
  for (const device of newer) announce(device, place);
  await app.logIn(home.cloud.demoAccount);
  for (const device of newer)
    await vi.waitFor(() => expect(linkOf(device)).toMatchObject({ type: 'local', status: 'connected' }));
  expect(tokens).toEqual([]);
  expect(newer.map((device) => linkOf(device)?.ipAddress)).toEqual(newer.map(({ address }) => address));
});
