import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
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

it('a ping succeeds if the simulated home reports the device as reachable', async () => {
  expect(await ping(REACHABLE_LAMP)).toBeGreaterThan(0);
  expect(await ping(UNPLUGGED_LAMP)).toBeNull();
  expect(await ping(SLOW_LAMP, 30)).toBeNull();
});

it('host names are resolved at home, without queries to the internet', async () => {
  startMdnsLamp({ service: '_other._tcp', host: `lamp-${process.pid}.local` });

  expect(await lookUpHost(`LAMP-${process.pid}.local`)).toBe('127.0.20.7');
  expect(await lookUpHost('10.1.2.3')).toBe('10.1.2.3');
  expect(await lookUpHost('localhost')).toBe('127.0.0.1');
  expect(await lookUpHost('example.com')).toBeNull();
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
  let newest: NetworkState | undefined;
  beforeEach(() => {
    newest = undefined;
    return onNetworkChange((state) => {
      newest = state;
    });
  });

  /** Changes the network from the command line, which needs the phone's token. */
  const changeNetwork = (body: string, token = phone.token) =>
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

    const response = await changeNetwork('{"type":"wifi","wifiName":"Garden"}');

    expect(response.status).toBe(200);
    await expect
      .poll(() => newest)
      .toMatchObject({ type: 'wifi', isInternetReachable: true, ipAddress: phone.address });
    expect(await getWifiName()).toBe('Garden');
  });

  it('the phone refuses commands without its token, and with wrong values', async () => {
    expect((await changeNetwork('{"wifiName":"Garden"}', 'guessed-token')).status).toBe(403);
    expect((await changeNetwork('{"wifiName":5}')).status).toBe(400);
    expect(await getWifiName()).toBe('Home');
  });
});
