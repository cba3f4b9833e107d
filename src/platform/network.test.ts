import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import {
  getNetworkState,
  getWifiName,
  lookUpHost,
  type NetworkState,
  onNetworkChange,
  ping,
} from './network';
import { startMdnsLamp } from './testing/startMdnsLamp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

const REACHABLE_LAMP = '127.0.20.7';
const UNPLUGGED_LAMP = '127.0.20.8';
/** The home takes forever to say whether this lamp is reachable. */
const SLOW_LAMP = '127.0.20.9';

let phone: TestPhone;
let home: Server;

beforeEach(async () => {
  home = createServer((request, response) => {
    const address = request.url?.replace('/reachable/', '');
    if (address !== SLOW_LAMP) response.end(JSON.stringify({ reachable: address === REACHABLE_LAMP }));
  });
  home.listen(0, '127.0.0.1');
  await once(home, 'listening');
  phone = await startTestPhone({ home: `http://127.0.0.1:${(home.address() as AddressInfo).port}` });
});
afterEach(async () => {
  await phone.close();
  home.closeAllConnections();
  home.close();
});

describe('a ping', () => {
  it('returns the response time of a lamp that is reachable', async () => {
    expect(await ping(REACHABLE_LAMP)).toBeGreaterThan(0);
  });

  it('returns null if the lamp is unplugged', async () => {
    expect(await ping(UNPLUGGED_LAMP)).toBeNull();
  });

  it('returns null if there is no answer before its timeout', async () => {
    const timeout = 30;
    expect(await ping(SLOW_LAMP, timeout)).toBeNull();
  });
});

describe('the address of a host', () => {
  it('comes from the device with that name, whatever the case of its letters', async () => {
    const anyService = '_other._tcp';
    startMdnsLamp({ service: anyService, host: `lamp-${process.pid}.local`, address: '127.0.20.30' });

    expect(await lookUpHost(`LAMP-${process.pid}.local`)).toBe('127.0.20.30');
  });

  it('is known without a search if the name is an address or the phone itself', async () => {
    expect(await lookUpHost('10.1.2.3')).toBe('10.1.2.3');
    expect(await lookUpHost('localhost')).toBe('127.0.0.1');
  });

  it('is never searched for on the internet', async () => {
    expect(await lookUpHost('example.com')).toBeNull();
  });
});

it('a phone is on the home’s Wi-Fi when it starts', async () => {
  expect(await getNetworkState()).toEqual({
    type: 'wifi',
    isConnected: true,
    isInternetReachable: true,
    ipAddress: phone.address,
    subnet: '255.0.0.0',
  });
});

describe('when the network changes', () => {
  /** What the app was notified of last. */
  let newest: NetworkState | undefined;
  beforeEach(() => {
    newest = undefined;
    const stopListening = onNetworkChange((state) => {
      newest = state;
    });
    onTestFinished(stopListening);
  });

  /** Changes the network from the command line, which needs the phone's token. */
  const sendCommand = ({ body, token = phone.token }: { body: string; token?: string }) =>
    fetch(`${phone.url}phone/network`, {
      method: 'POST',
      body,
      headers: { Authorization: `Bearer ${token}` },
    });

  it('the app is notified', async () => {
    phone.setNetwork({ type: 'none' });

    await expect.poll(() => newest).toMatchObject({ type: 'none', isConnected: false, ipAddress: null });
    expect(await getWifiName()).toBeNull();
  });

  it('the app is also notified if the command line has changed it', async () => {
    phone.setNetwork({ type: 'none' });

    const response = await sendCommand({ body: '{"type":"wifi","wifiName":"Garden"}' });

    expect(response.status).toBe(200);
    await expect
      .poll(() => newest)
      .toMatchObject({ type: 'wifi', isInternetReachable: true, ipAddress: phone.address });
    expect(await getWifiName()).toBe('Garden');
  });

  it.each([
    [
      'with a wrong token',
      { command: { body: '{"wifiName":"Garden"}', token: 'guessed-token' }, status: 403 },
    ],
    ['with a wrong value', { command: { body: '{"wifiName":5}' }, status: 400 }],
  ])('the phone refuses a command %s', async (_, { command, status }) => {
    expect((await sendCommand(command)).status).toBe(status);
    expect(await getWifiName()).toBe('Home');
  });
});
