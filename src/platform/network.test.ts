import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { getNetworkState, getWifiName, lookUpHost, type NetworkState, onNetworkChange } from './network';
import { startMdnsLamp } from './testing/startMdnsLamp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// The phone in these tests is simulated, and sends nothing off this machine.
let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(() => phone.close());

describe('the address of a host', () => {
  it('comes from the device with that name, whatever the case of its letters', async () => {
    const id = process.pid; // other tests on this machine use other names
    startMdnsLamp({ service: '_any._tcp', host: `lamp-${id}.local`, address: '127.0.20.30' });

    expect(await lookUpHost(`LAMP-${id}.local`)).toBe('127.0.20.30');
  });

  it('stays the same if the app already has the address instead of a name', async () => {
    expect(await lookUpHost('10.1.2.3')).toBe('10.1.2.3');
  });

  it('is 127.0.0.1 for the phone itself', async () => {
    expect(await lookUpHost('localhost')).toBe('127.0.0.1');
  });

  it('is null if only the internet knows the name', async () => {
    expect(await lookUpHost('example.com')).toBeNull();
  });
});

it('a phone is on the home’s Wi-Fi when it starts', async () => {
  expect(await getNetworkState()).toEqual({
    type: 'wifi',
    isConnected: true,
    isInternetReachable: true,
    ipAddress: phone.address,
    subnet: '255.0.0.0', // all addresses that start with 127, like those of the simulated devices
  });
});

describe('the app is notified', () => {
  /** The network state in the last notification. */
  let newest: NetworkState | undefined;
  beforeEach(() => {
    newest = undefined;
    const stopListening = onNetworkChange((state) => {
      newest = state;
    });
    onTestFinished(stopListening);
  });

  it('when the phone loses its network', async () => {
    phone.setNetwork({ type: 'none' });

    await expect.poll(() => newest).toMatchObject({ type: 'none', isConnected: false, ipAddress: null });
    expect(await getWifiName()).toBeNull();
  });

  it('when a developer changes the phone’s network from the command line', async () => {
    phone.setNetwork({ type: 'none' });

    const response = await sendCommand({ body: '{"type":"wifi","wifiName":"Garden"}' });

    expect(response.status).toBe(200);
    await expect
      .poll(() => newest)
      .toMatchObject({ type: 'wifi', isInternetReachable: true, ipAddress: phone.address });
    expect(await getWifiName()).toBe('Garden');
  });
});

it.each([
  ['a wrong token', { command: { body: '{"wifiName":"Garden"}', token: 'guessed-token' }, status: 403 }],
  ['a number as the Wi-Fi’s name', { command: { body: '{"wifiName":5}' }, status: 400 }],
])('the phone’s network can’t be changed from the command line with %s', async (_, { command, status }) => {
  expect((await sendCommand(command)).status).toBe(status);
  expect(await getWifiName()).toBe('Home'); // as before
});

/** Changes the phone's network, as a developer does from the command line. This needs the phone's token. */
const sendCommand = ({ body, token = phone.token }: { body: string; token?: string }) =>
  fetch(`${phone.url}phone/network`, {
    method: 'POST',
    body,
    headers: { Authorization: `Bearer ${token}` },
  });
