import { afterEach, beforeEach, expect, it } from 'vitest';
import { NEW_LAMP } from './testing/newLamp';
import { openTestSetup, type TestSetup } from './testing/openTestSetup';

/*
 * A newer lamp that has received the password of the home network has 45 seconds to join it. After this timeout, the app
 * searches for the lamp in the home network, because it may just be slow.
 */

// What lamps report over Bluetooth, as numbers of the phone's Bluetooth module.
const JOINING = 3;
const JOINING_FAILED = 6;

let setup: TestSetup;
beforeEach(async () => {
  setup = openTestSetup();
  setup.turnBluetoothOn();
  setup.device = { ...NEW_LAMP, hw_version: '3' }; // a newer lamp
  setup.start();
  await setup.untilStep('waiting for the device');
});
afterEach(() => setup.close());

const countSearchesAtHome = () => setup.log.filter((line) => line === 'search at home').length;

it('a lamp that is still joining is searched for at home after the timeout', async () => {
  setup.phoneEvents.provisioning(JOINING);
  await setup.untilStep('timeout');

  expect(countSearchesAtHome()).toBe(1);
});

it('a lamp that couldn’t join isn’t searched for at home', async () => {
  setup.phoneEvents.provisioning(JOINING_FAILED);
  await setup.untilStep('timeout');

  expect(countSearchesAtHome()).toBe(0);
});

it('a lamp that reported a failure is searched for after a retry if its Bluetooth and Wi-Fi are off', async () => {
  setup.phoneEvents.provisioning(JOINING_FAILED);
  await setup.untilStep('timeout');
  setup.phone.bluetoothScan = async () => [];
  setup.phone.wifiScan = async () => [];

  setup.tapRetry();
  await setup.untilStep('waiting for the device');

  expect(countSearchesAtHome()).toBeGreaterThan(0);
});
