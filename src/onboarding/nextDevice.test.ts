import { beforeEach, describe, expect, it, vi } from 'vitest';
import { NEW_LAMP } from './testing/newLamp';
import { openPretendSetup } from './testing/openPretendSetup';

// Two new devices are waiting to be set up. The phone connects to the nearer one. If that one can't be set up, the user taps
// a button to try the other one.

// The Bluetooth of each device. `serviceUuid` is the id that the phone connects to.
const near = { name: 'TOVRA-near', serviceUuid: 'bluetooth-near' };
const far = { name: 'TOVRA-far', serviceUuid: 'bluetooth-far' };

let setup: ReturnType<typeof openPretendSetup>;
beforeEach(() => {
  setup = openPretendSetup();
  // All new devices open a Wi-Fi. Some can also be found over Bluetooth.
  setup.phone.wifiScan = async () => [
    { SSID: 'TOVRA-near', level: -40 },
    { SSID: 'TOVRA-far', level: -70 },
  ];
});

/** Returns the Bluetooth ids and Wi-Fi names that the phone has connected to since the start of the setup. */
const getConnections = () =>
  setup.calls
    .filter(({ call }) => call === 'bluetoothConnect' || call === 'wifiJoin')
    .map(({ serviceUuid, ssid }) => serviceUuid ?? ssid);

describe('after a fountain, which needs another app, the phone connects', () => {
  beforeEach(() => {
    const fountain = { ...NEW_LAMP, product_id: '@tovra.drinu' };
    setup.identify = (name) => (name.endsWith('near') ? fountain : NEW_LAMP);
  });

  it.each([
    [
      'Bluetooth if both have Bluetooth',
      { withBluetooth: [near, far], connections: ['bluetooth-near', 'bluetooth-far'] },
    ],
    [
      'its Wi-Fi if only the fountain has Bluetooth',
      { withBluetooth: [near], connections: ['bluetooth-near', 'TOVRA-far'] },
    ],
  ])('to the other device over %s', async (_, { withBluetooth, connections }) => {
    setup.phone.bluetoothScan = async () => withBluetooth;
    setup.start();
    await setup.untilStep('UNSUPPORTED_DEVICE');

    setup.send({ type: 'NEXT' });

    await setup.untilStep('DISPLAY_DEVICE_INFO');
    expect(getConnections()).toEqual(connections);
  });

  it('to the other device over its Wi-Fi if neither has Bluetooth', async () => {
    setup.start();
    await setup.untilStep('DISPLAY_DEVICE_INFO');
    setup.send({ type: 'NEXT' }); // over Wi-Fi, the app only says that it can't use the fountain after this
    await setup.untilStep('UNSUPPORTED_DEVICE');

    setup.send({ type: 'NEXT' });

    await setup.untilStep('DISPLAY_DEVICE_INFO');
    expect(getConnections()).toEqual(['TOVRA-near', 'TOVRA-far']);
  });

  it('to the fountain again if there is no other device', async () => {
    setup.phone.bluetoothScan = async () => [near];
    setup.phone.wifiScan = async () => [{ SSID: 'TOVRA-near', level: -40 }];
    setup.start();
    await setup.untilStep('UNSUPPORTED_DEVICE');

    setup.send({ type: 'NEXT' });

    await setup.untilStep('UNSUPPORTED_DEVICE');
    expect(getConnections()).toEqual(['bluetooth-near', 'bluetooth-near']);
  });
});

it('after a device that is out of reach, the phone connects to the other one', async () => {
  setup.phone.bluetoothScan = async () => [near, far];
  vi.spyOn(setup.phone, 'bluetoothConnect').mockRejectedValueOnce(new Error('out of reach'));
  setup.start();
  await setup.untilStep('FACTORY_RESET'); // what the app advises if a connection fails

  setup.send({ type: 'NEXT' });

  await setup.untilStep('DISPLAY_DEVICE_INFO');
  expect(getConnections()).toEqual(['bluetooth-far']);
});

it('after a device that sends no data, the phone connects to the other one', async () => {
  setup.phone.bluetoothScan = async () => [near, far];
  vi.spyOn(setup.phone, 'bluetoothSend').mockResolvedValueOnce('');
  setup.start();
  await setup.untilStep('ERROR');

  setup.send({ type: 'RETRY' });

  await setup.untilStep('DISPLAY_DEVICE_INFO');
  expect(getConnections()).toEqual(['bluetooth-near', 'bluetooth-far']);
});
