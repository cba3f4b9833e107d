import { beforeEach, describe, expect, it, vi } from 'vitest';
import { NEW_LAMP } from './testing/newLamp';
import { openPretendSetup } from './testing/openPretendSetup';

/*
 * A new device that has received the password of the home network turns off its own Wi-Fi, and has 45 seconds to connect
 * to the app at home. If its Wi-Fi is on again after that, it couldn't join, and the user can enter another password.
 */

let setup: ReturnType<typeof openPretendSetup>;
beforeEach(() => {
  setup = openPretendSetup();
});

const letPhoneFindOnly = (ssid: string) => {
  setup.phone.wifiScan = async () => [{ SSID: ssid, level: -40 }];
};

describe('a device that has received the home network', () => {
  beforeEach(async () => {
    setup.start();
    await setup.enterNetwork({ ssid: 'Upstairs', password: 'warm-welcome' });
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
  });

  it('has 45 seconds to connect at home', async () => {
    await vi.advanceTimersByTimeAsync(44_000);
    expect(setup.getStep()).toBe('WAIT_FOR_DEVICE_CONNECTION');

    await vi.advanceTimersByTimeAsync(1000);
    expect(setup.getStep()).toBe('ERROR_DEVICE_CONNECTION');
    expect(setup.getContext().error?.errorCode).toBe('OE-WFD'); // waiting for device
  });

  it('has no more time if it keeps connecting to the cloud', async () => {
    for (let second = 0; second < 45; second++) {
      expect(setup.getStep()).toBe('WAIT_FOR_DEVICE_CONNECTION');
      setup.connectDevice('cloud');
      await vi.advanceTimersByTimeAsync(1000);
    }

    expect(setup.getStep()).toBe('ERROR_DEVICE_CONNECTION');
  });

  it('has another 45 seconds after a retry if its own Wi-Fi is still off', async () => {
    await setup.untilStep('ERROR_DEVICE_CONNECTION');
    letPhoneFindOnly('TOVRA-neighbour');

    setup.send({ type: 'RETRY_DEVICE_CONNECTION' });

    await vi.advanceTimersByTimeAsync(44_000);
    expect(setup.getStep()).toBe('WAIT_FOR_DEVICE_CONNECTION');
    await vi.advanceTimersByTimeAsync(1000);
    expect(setup.getStep()).toBe('ERROR_DEVICE_CONNECTION');
  });

  it('belongs to the home as soon as it has connected there', () => {
    setup.connectDevice();

    expect(setup.getStep()).toBe('FINISHED');
    expect(setup.store.getState().devices[NEW_LAMP.unit_id]).toMatchObject({
      onboardingComplete: true,
      ssid: 'Upstairs',
    });
  });

  it('is still accepted if it connects after the timeout', async () => {
    await setup.untilStep('ERROR_DEVICE_CONNECTION');

    setup.connectDevice();

    expect(setup.getStep()).toBe('FINISHED');
  });

  it('is forgotten if the user leaves instead of entering another password', async () => {
    await setup.untilStep('ERROR_DEVICE_CONNECTION');
    letPhoneFindOnly('TOVRA-123456'); // the device's own Wi-Fi
    setup.send({ type: 'RETRY_DEVICE_CONNECTION' });
    await setup.untilStep('WIFI_PROMPT');
    expect(setup.store.getState().devices).toHaveProperty(NEW_LAMP.unit_id);

    setup.leave();

    expect(setup.store.getState().devices).toEqual({});
  });
});

// Newer lamps report over Bluetooth whether they could join. A lamp that is still joining may just be slow, so the app
// searches for it in the home network.
describe('a newer lamp that hasn’t connected after 45 seconds', () => {
  // Numbers of the phone's Bluetooth module.
  const JOINING = 3;
  const JOINING_FAILED = 6;

  beforeEach(async () => {
    setup.turnBluetoothOn();
    setup.identify = () => ({ ...NEW_LAMP, hw_version: '3' });
    setup.start();
    await setup.enterNetwork();
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
  });

  const searchesAtHome = () =>
    setup.calls.filter(({ call }) => call === 'runRestConnectionDiscoveryInterval');

  it('is searched for at home if it is still joining', async () => {
    setup.phoneEvents.provisioning(JOINING);
    await setup.untilStep('ERROR_DEVICE_CONNECTION');

    expect(searchesAtHome()).toHaveLength(1);
  });

  it('isn’t searched for at home if it couldn’t join', async () => {
    setup.phoneEvents.provisioning(JOINING_FAILED);
    await setup.untilStep('ERROR_DEVICE_CONNECTION');

    expect(searchesAtHome()).toEqual([]);
  });

  it('is searched for after a retry if its Bluetooth and Wi-Fi are off, even if it couldn’t join', async () => {
    setup.phoneEvents.provisioning(JOINING_FAILED);
    await setup.untilStep('ERROR_DEVICE_CONNECTION');
    setup.phone.bluetoothScan = async () => [];
    setup.phone.wifiScan = async () => [];

    setup.send({ type: 'RETRY_DEVICE_CONNECTION' });
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');

    expect(searchesAtHome()).not.toEqual([]);
  });
});
