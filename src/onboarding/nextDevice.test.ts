import { afterEach, beforeEach, expect, it } from 'vitest';
import { NEW_LAMP } from './testing/newLamp';
import { failWith, openTestSetup, type TestSetup } from './testing/openTestSetup';

// The phone connects to the nearest new device. If that one can't be set up, the user taps a button to try another one.

let setup: TestSetup;
beforeEach(() => {
  setup = openTestSetup();
});
afterEach(() => setup.close());

it.each([
  ['Bluetooth', 'Bluetooth'],
  ['Bluetooth', 'Wi-Fi'],
  ['Wi-Fi', 'Wi-Fi'],
] as const)(
  'after a fountain with %s, which needs another app, the phone connects to a lamp with %s',
  async (fountain, lamp) => {
    placeDevices({ fountain, lamp });
    setup.start();
    await setup.untilStep('unsupported device');

    setup.tapNext();

    await expectConnections([`fountain over ${fountain}`, `lamp over ${lamp}`]);
  },
);

it('the phone connects to the fountain again if there is no other device', async () => {
  placeDevices({ fountain: 'Bluetooth' });
  setup.start();
  await setup.untilStep('unsupported device');

  setup.tapNext();

  await expectConnections(['fountain over Bluetooth', 'fountain over Bluetooth']);
});

it('after a lamp that is out of reach, the phone connects to another one', async () => {
  placeDevices({ 'far lamp': 'Bluetooth', lamp: 'Bluetooth' });
  failConnectionsTo('far lamp');
  setup.start();
  await setup.untilStep('explaining a reset'); // what the app advises if a connection fails

  setup.tapNext();

  await expectConnections(['lamp over Bluetooth']);
});

it('after a lamp that sends no data, the phone connects to another one', async () => {
  placeDevices({ 'silent lamp': 'Bluetooth', lamp: 'Bluetooth' });
  silence('silent lamp');
  setup.start();
  await setup.untilStep('error');

  setup.tapRetry();

  await expectConnections(['silent lamp over Bluetooth', 'lamp over Bluetooth']);
});

/** Lets the phone find these devices, the nearest one first. Those with Bluetooth have a Wi-Fi as well. */
function placeDevices(devices: Record<string, 'Bluetooth' | 'Wi-Fi'>): void {
  const names = Object.keys(devices).map((device) => `TOVRA-${device}`);
  const withBluetooth = names.filter((_, index) => Object.values(devices)[index] === 'Bluetooth');
  setup.phone.bluetoothScan = async () => withBluetooth.map((name) => ({ name, serviceUuid: name }));
  setup.phone.wifiScan = async () => names.map((SSID, index) => ({ SSID, level: -40 - index }));
  setup.otherDevices['TOVRA-fountain'] = { ...NEW_LAMP, product_id: '@tovra.drinu' };
}

function failConnectionsTo(device: string): void {
  const { bluetoothConnect } = setup.phone;
  const fail = failWith('out of reach');
  setup.phone.bluetoothConnect = (name) => (name === `TOVRA-${device}` ? fail() : bluetoothConnect(name));
}

/** Lets the phone connect to a device, which then sends no data. */
function silence(device: string): void {
  const { bluetoothConnect, bluetoothSend } = setup.phone;
  let connected = '';
  setup.phone.bluetoothConnect = (name) => {
    connected = name;
    return bluetoothConnect(name);
  };
  setup.phone.bluetoothSend = async (endpoint, text) =>
    connected === `TOVRA-${device}` ? '' : bluetoothSend(endpoint, text);
}

/** Expects that the phone has connected to these devices since the start of the setup, and to no others. */
async function expectConnections(connections: string[]): Promise<void> {
  await setup.eventually(() => expect(setup.log.flatMap(readConnection)).toEqual(connections));
}

/** Reads a line such as "connect to TOVRA-lamp over Bluetooth" or "join TOVRA-lamp with password …". */
function readConnection(line: string): string[] {
  const [, action, device] = /^(connect to|join) TOVRA-(.+?) (over|with)/.exec(line) ?? [];
  return device ? [`${device} over ${action === 'join' ? 'Wi-Fi' : 'Bluetooth'}`] : [];
}
