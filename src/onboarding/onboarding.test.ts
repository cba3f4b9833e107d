import { pbkdf2Sync } from 'node:crypto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { onboardingProvisioner } from '#/communication/setUp/onboardingProvisioner';
import { createDeferred } from '#/core/testing/createDeferred';
import { configUpdateSignal } from '#/devices/products/deviceConfigSlice';
import { NEW_LAMP } from './testing/newLamp';
import { openPretendSetup } from './testing/openPretendSetup';

/*
 * Setting up a new device. The phone connects to the device over Bluetooth, or joins the Wi-Fi that the device opens for
 * this. `setup.calls` lists what the phone does and sends. In it, a build setting appears as its name: <ACCESS_POINT_PWD>.
 */
vi.mock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => `<${key}>` }));

/** The rules for summer time, in the notation that devices use. */
const BERLIN = 'CET-1CEST,M3.5.0,M10.5.0/3';

let setup: ReturnType<typeof openPretendSetup>;
beforeEach(() => {
  setup = openPretendSetup();
});

const getStoredLamp = () => setup.store.getState().devices[NEW_LAMP.unit_id];

describe('over the device’s own Wi-Fi', () => {
  it('the phone connects to the nearest new device', async () => {
    setup.phone.wifiScan = async () => [
      { SSID: 'TOVRA-far', level: -75 },
      { SSID: 'TOVRA-near', level: -60 },
      // These are nearer, but not new devices:
      { SSID: 'Home', level: -20 },
      { SSID: 'tovra-other', level: -10 },
    ];

    setup.start();

    await setup.untilStep('DISPLAY_DEVICE_INFO');
    expect(setup.calls[0]).toEqual({
      call: 'wifiJoin',
      ssid: 'TOVRA-near',
      password: '<ACCESS_POINT_PWD>',
    });
  });

  it('the device gets its keys and the home network, and then the phone leaves', async () => {
    setup.start();
    await setup.enterNetwork({ ssid: 'Gäste', password: 'geheim' });
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');

    const { aesKey, accessToken } = setup.getContext();
    const configuration = {
      type: 'configure',
      backend_url: '<MQTT_HOST_PRODUCTION>',
      backend_port: 8883,
      access_token: accessToken,
      aes_key: aesKey,
      ssid: '47c3a4737465', // "Gäste" in UTF-8
      password: '67656865696d', // "geheim"
      timezone: BERLIN,
    };
    expect(setup.calls).toEqual([
      { call: 'wifiJoin', ssid: 'TOVRA-123456', password: '<ACCESS_POINT_PWD>' },
      { call: 'wifiBind', isBound: true },
      { call: 'tcpConnect', host: '10.42.42.10', port: 2223 },
      { call: 'tcpWrite', text: '{"type":"scan_wifi"}' },
      { call: 'tcpWrite', text: JSON.stringify(configuration) },
      { call: 'wifiBind', isBound: false },
    ]);
  });
});

describe('over Bluetooth', () => {
  beforeEach(() => setup.turnBluetoothOn());

  it('the device gets its keys first, and then the home network', async () => {
    setup.start();
    await setup.enterNetwork({ ssid: 'Gäste', password: 'geheim' });
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');

    const { aesKey, accessToken } = setup.getContext();
    const keys = {
      backend_host: '<MQTT_HOST_PRODUCTION>',
      backend_port: 8883,
      access_token: accessToken,
      aes_key: aesKey,
      timezone: BERLIN,
    };
    expect(setup.calls).toEqual([
      { call: 'bluetoothConnect', serviceUuid: 'lamp' },
      { call: 'bluetoothSend', endpoint: 'pmr-id', text: 'identify' },
      { call: 'bluetoothSend', endpoint: 'pmr-data', text: JSON.stringify(keys) },
      { call: 'bluetoothProvision', ssid: 'Gäste', password: 'geheim' },
    ]);
  });

  it('the app reads everything that the device reports about itself', async () => {
    setup.start();

    await setup.untilStep('DISPLAY_DEVICE_INFO');
    expect(setup.getContext().device).toEqual(NEW_LAMP);
  });

  // Over Wi-Fi, this is an error.
  it('a device can be set up even if it doesn’t report its firmware build', async () => {
    setup.identify = () => ({ ...NEW_LAMP, fw_build: undefined });
    setup.start();
    await setup.enterNetwork();
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');

    setup.connectDevice();

    expect(setup.getStep()).toBe('FINISHED');
  });

  it('announcements in the device’s name are ignored from the moment it is stored', async () => {
    const { isOnboardingDeviceDetectedByScanner, isOnboardingProvisioningCompleted } = onboardingProvisioner;
    const reactions = new Set<string>();
    // The app checks the same before it connects to a device that has announced itself.
    setup.store.subscribe(() => {
      if (!getStoredLamp()) return;
      const isIgnored =
        isOnboardingDeviceDetectedByScanner(NEW_LAMP.unit_id) && !isOnboardingProvisioningCompleted();
      reactions.add(isIgnored ? 'ignored' : 'accepted');
    });

    setup.start();
    await setup.enterNetwork();
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');

    expect([...reactions]).toEqual(['ignored']);
  });
});

describe('the device’s new keys', () => {
  it.each([
    ['Wi-Fi', { hasBluetooth: false }],
    ['Bluetooth', { hasBluetooth: true }],
  ])('are stored before the device gets them over %s', async (_, { hasBluetooth }) => {
    if (hasBluetooth) setup.turnBluetoothOn();
    setup.start();
    await setup.untilStep('DISPLAY_DEVICE_INFO');
    let keyStoredBefore: string | undefined;
    const receiveKeys = async () => {
      keyStoredBefore = getStoredLamp()?.aesKey;
      return '';
    };
    Object.assign(setup.phone, { tcpWrite: receiveKeys, bluetoothSend: receiveKeys });

    await setup.enterNetwork();
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');

    expect(keyStoredBefore).toBe(setup.getContext().aesKey);
  });

  it('are derived from random bytes', async () => {
    // The first random bytes are 01 01 01…, the next ones 02 02 02…, and so on.
    let draws = 0;
    vi.spyOn(crypto, 'getRandomValues').mockImplementation((bytes) => {
      draws++;
      (bytes as Uint8Array).fill(draws);
      return bytes;
    });

    setup.start();

    await setup.untilStep('DISPLAY_DEVICE_INFO');
    const [password, salt] = ['01'.repeat(16), '02'.repeat(16)]; // the bytes' hexadecimal digits, as text
    expect(setup.getContext()).toMatchObject({
      aesKey: pbkdf2Sync(password, salt, 5000, 16, 'sha256').toString('hex'),
      accessToken: '03030303030303030303',
    });
  });
});

it('if the user leaves while the phone is joining the device’s Wi-Fi, the phone leaves it again', async () => {
  const joining = createDeferred<void>();
  setup.phone.wifiJoin = () => joining.promise;
  setup.start();
  await setup.untilStep('CONNECT_AP');
  await vi.advanceTimersByTimeAsync(3000); // the pause before the phone joins

  setup.leave();
  await vi.advanceTimersByTimeAsync(1000);
  expect(setup.calls).toEqual([{ call: 'bluetoothDisconnect' }]); // leaving the Wi-Fi would be too early

  joining.resolve();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(setup.calls).toEqual([{ call: 'bluetoothDisconnect' }, { call: 'wifiBind', isBound: false }]);
});

it('a double tap on "Next" makes a phone that is stuck in the device’s Wi-Fi leave only once', async () => {
  setup.phone.wifiName = async () => 'TOVRA-123456'; // the device's Wi-Fi
  setup.start();
  await setup.enterNetwork();
  await setup.untilStep('WIFI_RECONNECT_TIMEOUT');
  expect(setup.calls.filter(({ call }) => call === 'wifiBind')).toEqual([
    { call: 'wifiBind', isBound: true },
    { call: 'wifiBind', isBound: false }, // in vain
  ]);
  setup.calls.length = 0;

  setup.phone.wifiName = async () => 'Home';
  setup.send({ type: 'NEXT' });
  setup.send({ type: 'NEXT' });

  await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
  expect(setup.calls).toEqual([{ call: 'wifiBind', isBound: false }]);
});

// The app requests the configuration of a new product because its controls depend on it.
describe('after the device has connected at home', () => {
  async function setUpProduct(productId: string) {
    setup.identify = () => ({ ...NEW_LAMP, product_id: productId });
    setup.start();
    await setup.enterNetwork();
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
    setup.connectDevice();
  }

  it('the app measures the length of an LED strip', async () => {
    await setUpProduct('@tovra.lighting.tr-vqmx5.rgbcw');

    expect(setup.getStep()).toBe('LENGTH_DETECTION');
    expect(setup.dispatched).not.toContain(configUpdateSignal.type); // only when the setup has finished
  });

  it('the app opens an air purifier’s wizard, and already requests its configuration', async () => {
    await setUpProduct('@tovra.cleaning.airpurifier1');

    expect(setup.getStep()).toBe('AIR_PUVRA_WIZARD_ADDITIONAL_FUNCTIONS');
    expect(setup.dispatched).toContain(configUpdateSignal.type);
  });
});
