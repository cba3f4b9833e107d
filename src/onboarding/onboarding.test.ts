import { pbkdf2Sync } from 'node:crypto';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { onboardingProvisioner } from '#/communication/setUp/onboardingProvisioner';
import { configUpdateSignal } from '#/devices/products/deviceConfigSlice';
import { NEW_LAMP } from './testing/newLamp';
import { openTestSetup, type TestSetup } from './testing/openTestSetup';

vi.mock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => `<${key}>` }));

let setup: TestSetup;
beforeEach(() => {
  setup = openTestSetup();
});
afterEach(() => setup.close());

const getStoredLamp = () => setup.store.getState().devices[NEW_LAMP.unit_id];

describe('over the device’s own Wi-Fi', () => {
  it('connects to the nearest new device', async () => {
    setup.phone.wifiScan = async () => [
      { SSID: 'TOVRA-far', level: -75 },
      { SSID: 'Home', level: -20 },
      { SSID: 'TOVRA-near', level: -60 },
      { SSID: 'tovra-other', level: -10 },
    ];

    setup.start();

    await setup.eventually(() => expect(setup.log[0]).toBe('join TOVRA-near <ACCESS_POINT_PWD>'));
  });

  it('sends the device its keys and the home network, and then leaves its Wi-Fi', async () => {
    setup.start();
    await setup.reach('START_NETWORK_LISTENERS');

    const { aesKey, accessToken } = setup.getContext();
    expect(setup.log).toEqual([
      'join TOVRA-123456 <ACCESS_POINT_PWD>',
      'bind',
      'connect 10.42.42.10:2223',
      '{"type":"scan_wifi"}',
      JSON.stringify({
        type: 'configure',
        backend_url: '<MQTT_HOST_PRODUCTION>',
        backend_port: 8883,
        access_token: accessToken,
        aes_key: aesKey,
        ssid: '47c3a4737465', // Gäste
        password: '67656865696d', // geheim
        timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
      }),
      'release',
    ]);
  });
});

describe('over Bluetooth', () => {
  beforeEach(() => setup.turnBluetoothOn());

  it('sends the device its keys first, and then the home network', async () => {
    setup.start();
    await setup.reach('WAIT_FOR_DEVICE_CONNECTION');

    const { aesKey, accessToken } = setup.getContext();
    const keys = {
      backend_host: '<MQTT_HOST_PRODUCTION>',
      backend_port: 8883,
      access_token: accessToken,
      aes_key: aesKey,
      timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
    };
    expect(setup.log).toEqual([
      'connect lamp',
      'pmr-id identify',
      `pmr-data ${JSON.stringify(keys)}`,
      'provision Gäste geheim',
    ]);
  });

  it('ignores the device’s announcements at home from the moment it is stored', async () => {
    const believed: boolean[] = [];
    setup.store.subscribe(() => {
      if (!getStoredLamp()) return;
      const isBeingSetUp = onboardingProvisioner.isOnboardingDeviceDetectedByScanner(NEW_LAMP.unit_id);
      believed.push(!isBeingSetUp || onboardingProvisioner.isOnboardingProvisioningCompleted());
    });

    setup.start();
    await setup.reach('WAIT_FOR_DEVICE_CONNECTION');

    expect(believed).toContain(false);
    expect(believed).not.toContain(true);
  });
});

describe('the new keys', () => {
  it.each(['Wi-Fi', 'Bluetooth'])('are stored before the device gets them over %s', async (route) => {
    if (route === 'Bluetooth') setup.turnBluetoothOn();
    let storedKey: string | undefined;
    setup.onLog = (line) => {
      if (line.includes('aes_key')) storedKey = getStoredLamp()?.aesKey;
    };

    setup.start();
    await setup.reach('START_NETWORK_LISTENERS');

    expect(storedKey).toBe(setup.getContext().aesKey);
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
    await setup.reach('START_NETWORK_LISTENERS');

    const [password, salt] = ['01'.repeat(16), '02'.repeat(16)];
    expect(setup.getContext()).toMatchObject({
      aesKey: pbkdf2Sync(password, salt, 5000, 16, 'sha256').toString('hex'),
      accessToken: '03'.repeat(10),
    });
  });
});

describe('the phone’s Wi-Fi', () => {
  it('is released only after the phone has joined the device’s Wi-Fi, even if the user has already left', async () => {
    let finishJoining = () => {};
    setup.phone.wifiJoin = () =>
      new Promise((resolve) => {
        finishJoining = resolve;
      });
    setup.start();
    await setup.reach('CONNECT_AP');
    await vi.advanceTimersByTimeAsync(3000); // the pause before the phone joins

    setup.leave();
    await vi.advanceTimersByTimeAsync(1000);
    expect(setup.log).toEqual(['leave Bluetooth']);

    finishJoining();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(setup.log).toEqual(['leave Bluetooth', 'release']);
  });

  it('is released only once more if the phone has stayed in the device’s Wi-Fi and the user taps "Next" twice', async () => {
    setup.phone.wifiName = async () => 'TOVRA-123456';
    setup.start();
    await setup.reach('WIFI_RECONNECT_TIMEOUT');
    expect(setup.log.filter((line) => line === 'release')).toHaveLength(1);
    setup.log.length = 0;

    setup.phone.wifiName = async () => 'Home';
    setup.send({ type: 'NEXT' });
    setup.send({ type: 'NEXT' });

    await setup.reach('START_NETWORK_LISTENERS');
    expect(setup.log).toEqual(['release']);
  });
});

describe('after the device has connected at home', () => {
  async function setUp(productId: string) {
    setup.device = { ...NEW_LAMP, product_id: productId };
    setup.start();
    await setup.reach('WAIT_FOR_DEVICE_CONNECTION');
    setup.reportConnection();
  }

  it('asks for the length of an LED strip', async () => {
    await setUp('@tovra.lighting.tr-vqmx5.rgbcw');
    expect(setup.getStep()).toBe('LENGTH_DETECTION');
    expect(setup.dispatched).not.toContain(configUpdateSignal.type);
  });

  it('opens an air purifier’s wizard, and requests its configuration for the light’s switch there', async () => {
    await setUp('@tovra.cleaning.airpurifier1');
    expect(setup.getStep()).toBe('AIR_PUVRA_WIZARD_ADDITIONAL_FUNCTIONS');
    expect(setup.dispatched).toContain(configUpdateSignal.type);
  });
});
