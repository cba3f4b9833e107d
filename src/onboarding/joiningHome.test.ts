import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { NEW_LAMP } from './testing/newLamp';
import { openTestSetup, type TestSetup } from './testing/openTestSetup';

/*
 * The last part of a setup: the new device has received the password of the home network, leaves its own Wi-Fi, and has
 * 45 seconds to connect to the app at home.
 */

let setup: TestSetup;
beforeEach(() => {
  setup = openTestSetup();
});
afterEach(() => setup.close());

const passSeconds = (seconds: number) => vi.advanceTimersByTimeAsync(1000 * seconds);

describe('a device that has received the home network', () => {
  beforeEach(async () => {
    setup.start({ ssid: 'Upstairs', password: 'warm-welcome' }); // the phone itself is in another network
    await setup.untilStep('waiting for the device');
  });

  it('has 45 seconds to connect at home, even if it is connected to the cloud', async () => {
    for (let second = 0; second < 44; second++) {
      setup.connectToCloud();
      await passSeconds(1);
    }
    expect(setup.getStep()).toBe('waiting for the device');

    await passSeconds(1);
    expect(setup.getStep()).toBe('timeout');
    expect(setup.getContext().error?.errorCode).toBe('OE-WFD'); // waiting for device
  });

  it('has another 45 seconds if the user retries while it is still joining', async () => {
    await setup.untilStep('timeout');
    // While the device is joining, its own Wi-Fi is off. So the phone only finds a neighbour's new device.
    setup.phone.wifiScan = async () => [{ SSID: 'TOVRA-neighbour', level: -40 }];

    setup.tapRetry();

    await passSeconds(44);
    expect(setup.getStep()).toBe('waiting for the device');
    await passSeconds(1);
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

  it('is forgotten if the user leaves while it is waiting for another password', async () => {
    await setup.untilStep('timeout');
    setup.tapRetry(); // by default, the test phone finds the device's own Wi-Fi, so the device hasn't joined
    await setup.untilStep('asking for the home network');
    expect(setup.store.getState().devices).toHaveProperty(NEW_LAMP.unit_id);

    setup.leave();

    expect(setup.store.getState().devices).toEqual({});
  });
});

describe('the app searches the home network for a newer lamp', () => {
  /** Status numbers of the phone's Bluetooth module. */
  const CREDENTIALS_ACCEPTED = 3;
  const JOINING_FAILED = 6;

  beforeEach(async () => {
    setup.turnBluetoothOn();
    setup.device = { ...NEW_LAMP, hw_version: '3' }; // older lamps search for the app instead
    setup.start();
    await setup.untilStep('waiting for the device');
  });

  it('after the timeout, because the lamp may just be slow', async () => {
    setup.phoneEvents.provisioning(CREDENTIALS_ACCEPTED);

    await setup.untilStep('timeout');

    expect(setup.log.filter((line) => line === 'search at home')).toHaveLength(1);
  });

  it('only after a retry if the lamp has reported a failure', async () => {
    setup.phoneEvents.provisioning(JOINING_FAILED);
    await setup.untilStep('timeout');
    expect(setup.log).not.toContain('search at home');

    // The phone no longer finds the lamp, so the lamp may have joined after all.
    setup.phone.bluetoothScan = async () => [];
    setup.phone.wifiScan = async () => [];
    setup.tapRetry();

    await setup.untilStep('waiting for the device');
    expect(setup.log).toContain('search at home');
  });
});

// Each time limit starts again when the phone wakes up, because the phone has to reconnect first.
describe('after the phone has slept', () => {
  it('the device has its full 45 seconds to connect', async () => {
    setup.start();
    await setup.untilStep('waiting for the device');
    await passSeconds(40);

    setup.sleepPhone({ minutes: 10 });

    await passSeconds(44);
    expect(setup.getStep()).toBe('waiting for the device');
    await passSeconds(3); // the app notices the sleep up to two seconds late
    expect(setup.getStep()).toBe('timeout');
  });

  it('the device has its full 30 seconds to answer over Bluetooth', async () => {
    setup.turnBluetoothOn();
    let answer = (_text: string) => {};
    setup.phone.bluetoothSend = () =>
      new Promise((resolve) => {
        answer = resolve;
      });
    setup.start();
    await setup.untilStep('identifying the device');
    await passSeconds(10);

    setup.sleepPhone({ minutes: 10 });

    await passSeconds(25);
    answer(JSON.stringify({ ident: NEW_LAMP }));
    await setup.untilStep('sending the keys');
  });

  it('the phone has its full 30 seconds to return to the home network', async () => {
    setup.phone.wifiName = async () => 'TOVRA-123456'; // the device's Wi-Fi
    setup.start();
    await setup.untilStep('returning to the home network');
    await passSeconds(20);

    setup.sleepPhone({ minutes: 10 });

    await passSeconds(25);
    setup.phone.wifiName = async () => 'Home';
    await setup.untilStep('waiting for the device');
  });
});
