import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { NEW_LAMP } from './testing/newLamp';
import { openTestSetup, type TestSetup } from './testing/openTestSetup';

/*
 * The last part of a setup: the new device has received the password of the home network, turns off its own Wi-Fi, and
 * has 45 seconds to connect to the app at home. If the user retries after that, the app searches for the device's own
 * Wi-Fi and Bluetooth:
 * - If one of them is on again, the device hasn't joined, and the user can enter another password.
 * - If both are off, the device may still be joining, and the app waits for another 45 seconds.
 */

let setup: TestSetup;
beforeEach(() => {
  setup = openTestSetup();
});
afterEach(() => setup.close());

const DEVICE_WIFI = 'TOVRA-123456';
const NEIGHBOURS_DEVICE_WIFI = 'TOVRA-neighbour';
function letPhoneFindOnly(ssid: string): void {
  setup.phone.wifiScan = async () => [{ SSID: ssid, level: -40 }];
}

describe('a device that has received the home network', () => {
  beforeEach(async () => {
    setup.start({ ssid: 'Upstairs', password: 'warm-welcome' }); // the phone itself is in another network
    await setup.untilStep('waiting for the device');
  });

  it('has 45 seconds to connect at home, even if it is connected to the cloud', async () => {
    for (let second = 0; second < 44; second++) {
      setup.connectToCloud(); // doesn't count, and must not restart the 45 seconds
      await setup.passSeconds(1);
    }
    expect(setup.getStep()).toBe('waiting for the device');

    await setup.passSeconds(1);
    expect(setup.getStep()).toBe('timeout');
    expect(setup.getContext().error?.errorCode).toBe('OE-WFD'); // waiting for device
  });

  it('has another 45 seconds if the user retries while it is still joining', async () => {
    await setup.untilStep('timeout');
    letPhoneFindOnly(NEIGHBOURS_DEVICE_WIFI); // the app must not continue with the neighbour's device

    setup.tapRetry();

    await setup.passSeconds(44);
    expect(setup.getStep()).toBe('waiting for the device');
    await setup.passSeconds(1);
    expect(setup.getStep()).toBe('timeout');
  });

  it('belongs to the home as soon as it has connected there', () => {
    setup.connectAtHome();

    expect(setup.getStep()).toBe('finished');
    expect(setup.store.getState().devices[NEW_LAMP.unit_id]).toMatchObject({
      onboardingComplete: true,
      ssid: 'Upstairs',
    });
  });

  it('is still accepted if it connects after the timeout', async () => {
    await setup.untilStep('timeout');

    setup.connectAtHome();

    expect(setup.getStep()).toBe('finished');
  });

  it('is forgotten if the user leaves instead of entering another password', async () => {
    await setup.untilStep('timeout');
    letPhoneFindOnly(DEVICE_WIFI); // the device hasn't joined
    setup.tapRetry();
    await setup.untilStep('asking for the home network');
    expect(setup.store.getState().devices).toHaveProperty(NEW_LAMP.unit_id);

    setup.leave();

    expect(setup.store.getState().devices).toEqual({});
  });
});

describe('a newer lamp that has received the home network', () => {
  // What lamps report over Bluetooth, as numbers of the phone's Bluetooth module.
  const JOINING = 3;
  const JOINING_FAILED = 6;

  beforeEach(async () => {
    setup.turnBluetoothOn();
    setup.device = { ...NEW_LAMP, hw_version: '3' }; // the app has to search for these lamps at home
    setup.start();
    await setup.untilStep('waiting for the device');
  });

  it('is searched for at home after the timeout, because it may just be slow', async () => {
    setup.phoneEvents.provisioning(JOINING);

    await setup.untilStep('timeout');

    expect(countSearchesAtHome()).toBe(1);
  });

  describe('but has reported that it couldn’t join', () => {
    beforeEach(async () => {
      setup.phoneEvents.provisioning(JOINING_FAILED);
      await setup.untilStep('timeout');
    });

    it('isn’t searched for at home after the timeout', () => {
      expect(countSearchesAtHome()).toBe(0);
    });

    // It may have joined after all.
    it('is searched for at home after a retry if its Bluetooth and Wi-Fi are off', async () => {
      setup.phone.bluetoothScan = async () => [];
      setup.phone.wifiScan = async () => [];
      setup.tapRetry();

      await setup.untilStep('waiting for the device');
      expect(countSearchesAtHome()).toBeGreaterThan(0);
    });
  });

  const countSearchesAtHome = () => setup.log.filter((line) => line === 'search at home').length;
});
