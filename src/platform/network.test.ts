import createMulticastDns from 'multicast-dns';
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { getNetworkState, getWifiName, lookUpHost, type NetworkState, onNetworkChange } from './network';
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

it('the app is notified when the phone loses its network', async () => {
  const states: NetworkState[] = [];
  onTestFinished(onNetworkChange((state) => states.push(state)));

  phone.setNetwork({ type: 'none' });

  await expect.poll(() => states.at(-1)).toMatchObject({ type: 'none', isConnected: false, ipAddress: null });
  expect(await getWifiName()).toBeNull();
});

describe('the address of a host', () => {
  it('comes from the device with that name, whatever the case of its letters', async () => {
    const host = `lamp-${process.pid}.local`; // other test runs on this machine use other names
    const lamp = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
    onTestFinished(() => void lamp.destroy());
    lamp.on('query', ({ questions }) => {
      if (questions.some(({ name }) => name.toLowerCase() === host))
        lamp.respond([{ name: host, type: 'A', ttl: 120, data: '127.0.20.7' }]);
    });

    expect(await lookUpHost(host.toUpperCase())).toBe('127.0.20.7');
  });

  it.each([
    ['stays the same if the app already has the address instead of a name', '10.1.2.3', '10.1.2.3'],
    ['is 127.0.0.1 for the phone itself', 'localhost', '127.0.0.1'],
    ['is null if only the internet knows the name', 'example.com', null],
  ])('%s', async (_, host, address) => {
    expect(await lookUpHost(host)).toBe(address);
  });
});
