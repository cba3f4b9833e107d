import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { getNetworkState, getWifiName, type NetworkState, onNetworkChange } from './network';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// The phone in these tests is simulated, and sends nothing off this machine.
let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(() => phone.close());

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

describe('a command that changes the phone’s network', () => {
  it('needs the phone’s token', async () => {
    const response = await sendCommand({ body: '{"wifiName":"Garden"}', token: 'guessed-token' });

    expect(response.status).toBe(403);
    expect(await getWifiName()).toBe('Home'); // as before
  });

  it('is refused if the Wi-Fi’s name is a number', async () => {
    const response = await sendCommand({ body: '{"wifiName":5}' });

    expect(response.status).toBe(400);
    expect(await getWifiName()).toBe('Home'); // as before
  });
});

/** Changes the phone's network, as a developer does from the command line. */
const sendCommand = ({ body, token = phone.token }: { body: string; token?: string }) =>
  fetch(`${phone.url}phone/network`, {
    method: 'POST',
    body,
    headers: { Authorization: `Bearer ${token}` },
  });
