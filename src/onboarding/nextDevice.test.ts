import { beforeEach, expect, it } from 'vitest';
import { failWith, NEW_LAMP, openPretendSetup } from './testing/openPretendSetup';

// The phone connects to the nearest new device. If that one can't be set up, the user taps a button to try another one.

const FOUNTAIN = 'TOVRA-fountain'; // needs another app
const LAMP = 'TOVRA-lamp';
const BROKEN_LAMP = 'TOVRA-broken';

let setup: ReturnType<typeof openPretendSetup>;
beforeEach(() => {
  setup = openPretendSetup();
  setup.otherDevices[FOUNTAIN] = { ...NEW_LAMP, product_id: '@tovra.drinu' };
});

it.each([
  [
    'both have Bluetooth',
    {
      withBluetooth: [FOUNTAIN, LAMP],
      connections: [
        { call: 'bluetoothConnect', serviceUuid: FOUNTAIN },
        { call: 'bluetoothConnect', serviceUuid: LAMP },
      ],
    },
  ],
  [
    'only the fountain has Bluetooth',
    {
      withBluetooth: [FOUNTAIN],
      connections: [
        { call: 'bluetoothConnect', serviceUuid: FOUNTAIN },
        { call: 'wifiJoin', ssid: LAMP },
      ],
    },
  ],
  [
    'both have only Wi-Fi',
    {
      withBluetooth: [],
      connections: [
        { call: 'wifiJoin', ssid: FOUNTAIN },
        { call: 'wifiJoin', ssid: LAMP },
      ],
    },
  ],
])('after a fountain, the phone connects to a lamp if %s', async (_, { withBluetooth, connections }) => {
  letPhoneFind([FOUNTAIN, LAMP], { withBluetooth });
  setup.start();
  await setup.untilStep('UNSUPPORTED_DEVICE');

  setup.send({ type: 'NEXT' });

  await expectConnections(connections);
});

it('the phone connects to the fountain again if there is no other device', async () => {
  letPhoneFind([FOUNTAIN], { withBluetooth: [FOUNTAIN] });
  setup.start();
  await setup.untilStep('UNSUPPORTED_DEVICE');

  setup.send({ type: 'NEXT' });

  await expectConnections([
    { call: 'bluetoothConnect', serviceUuid: FOUNTAIN },
    { call: 'bluetoothConnect', serviceUuid: FOUNTAIN },
  ]);
});

it('after a lamp that is out of reach, the phone connects to another one', async () => {
  letPhoneFind([BROKEN_LAMP, LAMP], { withBluetooth: [BROKEN_LAMP, LAMP] });
  const { bluetoothConnect } = setup.phone;
  setup.phone.bluetoothConnect = (name) =>
    name === BROKEN_LAMP ? failWith('out of reach')() : bluetoothConnect(name);
  setup.start();
  await setup.untilStep('FACTORY_RESET'); // what the app advises if a connection fails

  setup.send({ type: 'NEXT' });

  await expectConnections([{ call: 'bluetoothConnect', serviceUuid: LAMP }]);
});

it('after a lamp that sends no data, the phone connects to another one', async () => {
  letPhoneFind([BROKEN_LAMP, LAMP], { withBluetooth: [BROKEN_LAMP, LAMP] });
  setup.otherDevices[BROKEN_LAMP] = {};
  setup.start();
  await setup.untilStep('ERROR');

  setup.send({ type: 'RETRY' });

  await expectConnections([
    { call: 'bluetoothConnect', serviceUuid: BROKEN_LAMP },
    { call: 'bluetoothConnect', serviceUuid: LAMP },
  ]);
});

/** Lets the phone find the Wi-Fi of these devices, the nearest one first, and the Bluetooth of those that have it. */
function letPhoneFind(names: string[], { withBluetooth }: { withBluetooth: string[] }): void {
  setup.phone.wifiScan = async () => names.map((SSID, index) => ({ SSID, level: -40 - index }));
  setup.phone.bluetoothScan = async () => withBluetooth.map((name) => ({ name, serviceUuid: name }));
}

/** Expects that the phone has connected to these devices since the start of the setup, and to no others. */
async function expectConnections(connections: object[]): Promise<void> {
  await setup.eventually(() => {
    const calls = setup.calls.filter(({ call }) => call === 'bluetoothConnect' || call === 'wifiJoin');
    expect(calls).toMatchObject(connections);
  });
}
