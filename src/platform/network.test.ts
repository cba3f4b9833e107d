import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest';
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

it('the app is notified when the phone loses its network', async () => {
  const states: NetworkState[] = [];
  onTestFinished(onNetworkChange((state) => states.push(state)));

  phone.setNetwork({ type: 'none' });

  await expect.poll(() => states.at(-1)).toMatchObject({ type: 'none', isConnected: false, ipAddress: null });
  expect(await getWifiName()).toBeNull();
});
