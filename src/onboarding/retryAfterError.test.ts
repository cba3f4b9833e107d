import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import { failWith, openTestSetup, type TestSetup } from './testing/openTestSetup';

// In these tests, the value of each build setting is its name, such as <ACCESS_POINT_PWD>.
vi.mock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => `<${key}>` }));

let setup: TestSetup;
beforeEach(() => {
  setup = openTestSetup();
});
afterEach(() => setup.close());

describe('if the user taps "Retry" after an error, the phone', () => {
  it('connects to the device at once if it is still in the device’s Wi-Fi', async () => {
    makeDeviceFail();
    setup.start();
    await setup.untilStep('error');
    setup.phone.wifiName = async () => 'TOVRA-123456'; // the device's Wi-Fi

    tapRetry();

    // This address is the same in the Wi-Fi of every new device.
    await expectNewAttempt(['stay in this Wi-Fi', 'connect to 10.42.42.10:2223']);
  });

  it('joins the device’s Wi-Fi again if it has returned to the home network', async () => {
    makeDeviceFail();
    setup.start();
    await setup.untilStep('error');
    setup.phone.wifiName = async () => 'Home';

    tapRetry();

    await expectNewAttempt([...END_ALL_CONNECTIONS, 'join TOVRA-123456 with password <ACCESS_POINT_PWD>']);
  });

  it('connects over Bluetooth again if it was connected over Bluetooth', async () => {
    setup.turnBluetoothOn();
    setup.phone.bluetoothNetworks = failWith('connection lost');
    setup.start();
    await setup.untilStep('error');

    tapRetry();

    await expectNewAttempt([...END_ALL_CONNECTIONS, 'connect to lamp over Bluetooth']);
  });

  // Admins can set up devices that only exist in software, and have an address in the home network.
  it('connects to a virtual device at once', async () => {
    setup.store.dispatch(appActions.setSkipAP(true));
    setup.store.dispatch(appActions.setVirtualDeviceIP('127.0.20.9'));
    makeDeviceFail();
    setup.start();
    await setup.untilStep('asking for a virtual device');
    setup.send({ type: 'SUBMIT' });
    await setup.untilStep('error');

    tapRetry();

    await expectNewAttempt(['stay in this Wi-Fi', 'connect to 127.0.20.9:2223']);
  });
});

/** The device can only be found again when the phone has ended all connections to it, of whatever kind. */
const END_ALL_CONNECTIONS = ['disconnect Bluetooth', 'leave the Wi-Fi'];

/** Makes the setup fail after the phone has connected to the device, because the device sends no data. */
function makeDeviceFail(): void {
  setup.device = {};
}

let keyBeforeRetry = '';
function tapRetry(): void {
  keyBeforeRetry = setup.getContext().aesKey;
  setup.log.length = 0;
  setup.tapRetry();
}

/** Expects that the phone has begun a new attempt with these steps, and has created a new key for the device. */
async function expectNewAttempt(steps: string[]): Promise<void> {
  await setup.eventually(() => {
    expect(setup.log.slice(0, steps.length)).toEqual(steps);
    expect(setup.getContext().aesKey).not.toBe(keyBeforeRetry);
  });
}
