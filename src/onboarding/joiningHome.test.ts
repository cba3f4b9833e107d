import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { NEW_LAMP } from './testing/newLamp';
import { openTestSetup, type TestSetup } from './testing/openTestSetup';

/*
 * A new device that has received the password of the home network turns off its own Wi-Fi, and has 45 seconds to connect
 * to the app at home. If its Wi-Fi is on again after that, it couldn't join, and the user can enter another password.
 */

let setup: TestSetup;
beforeEach(() => {
  setup = openTestSetup();
});
afterEach(() => setup.close());

function letPhoneFindOnly(ssid: string): void {
  setup.phone.wifiScan = async () => [{ SSID: ssid, level: -40 }];
}

describe('a device that has received the home network', () => {
  beforeEach(async () => {
    setup.start({ ssid: 'Upstairs', password: 'warm-welcome' });
    await setup.untilStep('waiting for the device');
  });

  it('has 45 seconds to connect at home', async () => {
    await setup.passSeconds(44);
    expect(setup.getStep()).toBe('waiting for the device');

    await setup.passSeconds(1);
    expect(setup.getStep()).toBe('timeout');
    expect(setup.getContext().error?.errorCode).toBe('OE-WFD'); // waiting for device
  });

  it('has no more time if it keeps connecting to the cloud', async () => {
    for (let second = 0; second < 45; second++) {
      expect(setup.getStep()).toBe('waiting for the device');
      setup.connectToCloud();
      await setup.passSeconds(1);
    }

    expect(setup.getStep()).toBe('timeout');
  });

  it('has another 45 seconds after a retry if its own Wi-Fi is still off', async () => {
    await setup.untilStep('timeout');
    letPhoneFindOnly('TOVRA-neighbour');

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
    letPhoneFindOnly('TOVRA-123456'); // the device's own Wi-Fi
    setup.tapRetry();
    await setup.untilStep('asking for the home network');
    expect(setup.store.getState().devices).toHaveProperty(NEW_LAMP.unit_id);

    setup.leave();

    expect(setup.store.getState().devices).toEqual({});
  });
});
