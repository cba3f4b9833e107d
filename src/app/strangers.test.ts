import { randomBytes } from 'node:crypto';
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import { connect, createServer as createTcpServer } from 'node:net';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import { EncryptedLink } from '../../simulated-home/devices/encryptedLink';
import { encodeFrame, FrameReader, FrameType } from '../../simulated-home/devices/frames';
import { ServiceAnnouncer } from '../../simulated-home/devices/serviceAnnouncer';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { startTestApp, type TestApp } from './testing/startTestApp';

let home: TestHome;
let app: TestApp;
/** An address in the home that none of its devices has. */
let elsewhere: string;

beforeAll(async () => {
  home = await startTestHome();
  elsewhere = home.device('Kitchen lamp').address.replace(/\d+$/, '66');
  app = await startTestApp({ cloudUrl: home.cloud.url, homeUrl: home.controlUrl });
  Object.assign(app.connectionTimes, {
    returnCheck: 1000,
    call: 300,
    callAfterReturn: 300,
    linkCheck: 600_000,
    doubt: 2000,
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

/** Connects to the app from elsewhere and says that it is the lamp. */
async function nameOneself(lamp: SimulatedDevice, options: { aesKey: string; delay?: number }) {
  const socket = connect({ host: app.phone.address, port: 3333, localAddress: elsewhere });
  ending.push(() => socket.destroy());
  socket.on('error', () => {}); // "close" follows
  await once(socket, 'connect');
  const link = new EncryptedLink({
    ident: { unit_id: lamp.deviceId, fw_version: 'V9.9.9.999' },
    aesKey: options.aesKey,
    drawHalf: () => randomBytes(8),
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
      // not meant for a stranger
    }
  });
  return socket;
}

describe('at the app’s own port', () => {
  it('a stranger changes nothing, and the lamp keeps obeying', async () => {
    const lamp = home.device('Kitchen lamp');
    const before = linkOf(lamp);
    const { firmwareVersion } = app.store.getState().devices[lamp.deviceId]!;
    const socket = await nameOneself(lamp, { aesKey: randomBytes(16).toString('hex') });
    await once(socket, 'data');
    const lie = JSON.stringify({ type: 'status', status: 'on', brightness: { percentage: 1 } });
    const lying = setInterval(() => socket.write(encodeFrame(FrameType.plain, Buffer.from(lie))), 200);
    ending.push(() => clearInterval(lying));

    await linkOf(lamp)!.client!.send({ type: 'request', brightness: { percentage: 64 } });
    await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 64 }));
    await vi.waitFor(() => expect(socket.closed).toBe(true)); // it has proved nothing in time
    expect(linkOf(lamp)).toBe(before);
    expect(app.stateOf(lamp.deviceId)).toMatchObject({ brightness: { percentage: 64 } });
    expect(app.store.getState().devices[lamp.deviceId]).toMatchObject({ firmwareVersion });
  });

  it.each([
    ['answers at once', 0],
    ['takes a while to answer', 1500],
  ])('a lamp that %s from a new address is believed, although its old link looks alive', async (_, delay) => {
    const lamp = home.device('Kitchen lamp');
    await vi.waitFor(() => expect(linkOf(lamp)).toMatchObject({ ipAddress: lamp.address }));
    lamp.atHome.faults.freeze();
    ending.push(() => lamp.atHome.faults.thaw());
    await nameOneself(lamp, { aesKey: lamp.record.aesKey, delay });
    const moved = { type: 'local', status: 'connected', ipAddress: elsewhere };
    await vi.waitFor(() => expect(linkOf(lamp)).toMatchObject(moved));
    expect(app.store.getState().devices[lamp.deviceId]).toMatchObject({ firmwareVersion: 'V9.9.9.999' });
  });
});

describe('somebody who calls a lamp as phones do, and connects to the phone in its name', () => {
  const lamp = () => home.device('Kitchen lamp');
  const atHome = () => ({ type: 'local', status: 'connected', ipAddress: lamp().address });

  /**
   * Hands on what both say, until the lamp has proved him right. Then he keeps the phone's words to himself. The
   * proof waits for `moment`.
   */
  async function standBetween(place = elsewhere, moment?: Promise<unknown>) {
    const attempts = { ended: 0 };
    const server = createTcpServer((lampEnd) => {
      const phoneEnd = connect({ host: app.phone.address, port: 3333, localAddress: place });
      const [fromLamp, fromPhone] = [new FrameReader(), new FrameReader()];
      let isProven = false;
      lampEnd.on('data', async (bytes) => {
        const isProof = fromLamp.push(bytes).some(({ type }) => type === FrameType.encrypted);
        if (isProof) await moment;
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
    const calling = setInterval(call, 20);
    ending.push(
      () => clearInterval(calling),
      () => caller.close(),
      () => server.close(),
    );
    return attempts;
  }

  async function order(percentage: number): Promise<void> {
    await linkOf(lamp())!.client!.send({ type: 'request', brightness: { percentage } });
    await vi.waitFor(() => expect(lamp().state.brightness).toEqual({ percentage }));
  }

  const untilLeftToCloud = () =>
    vi.waitFor(() => expect(linkOf(lamp())).toMatchObject({ type: 'cloud', status: 'connected' }), 5_000);

  beforeEach(() => vi.waitFor(() => expect(linkOf(lamp())).toMatchObject(atHome()), 10_000));

  it.each([
    ['while the lamp is linked', 31, async () => void (await standBetween())],
    [
      'before the lamp itself',
      32,
      async () => {
        app.store.dispatch(appActions.setCloudOnly(true));
        linkOf(lamp())?.client?.disconnect();
        await standBetween();
        app.store.dispatch(appActions.setCloudOnly(false));
      },
    ],
  ])('%s keeps no order: only the cloud reaches the lamp for a while', async (_, percentage, come) => {
    await come();
    await untilLeftToCloud();
    await order(percentage);
  });

  it('keeps none from two addresses either, though the second proves itself only after the first', async () => {
    const second = await standBetween(elsewhere.replace(/\d+$/, '65'), untilLeftToCloud());
    await standBetween();
    await untilLeftToCloud();
    await vi.waitFor(() => expect(second.ended).toBeGreaterThan(0), 5_000);
    expect(linkOf(lamp())).toMatchObject({ type: 'cloud' });
  });

  it('changes nothing where the cloud can’t reach the lamp', async () => {
    const { cloudDeviceId } = lamp().record;
    home.cloud.faults.add({ what: `GET /device/${cloudDeviceId}/ping`, status: 504 });
    ending.push(() => home.cloud.faults.clear());
    const before = linkOf(lamp());
    const attempts = await standBetween();
    await vi.waitFor(() => expect(attempts.ended).toBeGreaterThan(1), 5_000);
    expect(linkOf(lamp())).toBe(before);
    await order(33);
  });
});

/** Answers whom a device answers, and keeps the tokens it was shown. */
async function serve(address: string, deviceId: string): Promise<string[]> {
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

/** Says that the device is at this address, to whoever asks. */
function announce(device: SimulatedDevice, address: string): void {
  const announcer = new ServiceAnnouncer();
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
    ['lives where it was', () => lamp().deviceId, false],
    ['has left its address to another one', () => 'another', true],
    ['has left', () => undefined, true],
  ])('is believed to be there only if it has moved: it %s', async (_, findInhabitant, hasMoved) => {
    await lamp().atHome.unplug();
    await linkOf(lamp())?.client?.ping();
    await vi.waitFor(() => expect(linkOf(lamp())).toMatchObject({ type: 'cloud', status: 'connected' }));
    app.store.dispatch(
      app.clientActions.setClientIP({ localDeviceId: lamp().deviceId, connectionIP: lamp().address }),
    );
    const inhabitant = findInhabitant();
    if (inhabitant) await serve(lamp().address, inhabitant);
    const shown = await serve(elsewhere, lamp().deviceId);
    announce(lamp(), elsewhere);
    const { address } = lamp();
    ending.push(() => Object.assign(lamp(), { address }));
    const ipAddress = hasMoved ? elsewhere : address;
    lamp().address = ipAddress; // as the lamp tells the cloud
    await vi.waitFor(() => expect(linkOf(lamp())).toMatchObject({ type: 'local', ipAddress }));
    expect(shown.length > 0).toBe(hasMoved);
  });
});

it('who logs in shows no token to a stranger that announces all devices', async () => {
  const newer = home.devices.filter(({ record }) => record.hardwareRevision !== '1');
  for (const device of newer) await device.atHome.plugIn();
  app.logOut();
  // Where no lamp has ever been: this phone may still be asking for one at its last address.
  const place = elsewhere.replace(/\d+$/, '67');
  const shown = await serve(place, newer[0]!.deviceId);
  for (const device of newer) announce(device, place);
  await app.logIn(home.cloud.demoAccount);
  for (const device of newer)
    await vi.waitFor(() => expect(linkOf(device)).toMatchObject({ type: 'local', status: 'connected' }));
  expect(shown).toEqual([]);
  expect(newer.map((device) => linkOf(device)?.ipAddress)).toEqual(newer.map(({ address }) => address));
});
