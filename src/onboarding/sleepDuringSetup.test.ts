import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createDeferred } from '#/core/testing/createDeferred';
import { NEW_LAMP } from './testing/newLamp';
import { openPretendSetup } from './testing/openPretendSetup';

// When a phone wakes up, it has to reconnect first. So each time limit of a setup starts again. The app notices the sleep up
// to two seconds late, so the new limit may end that much later.

let setup: ReturnType<typeof openPretendSetup>;
beforeEach(() => {
  setup = openPretendSetup();
});

/** While a phone sleeps, its clock goes on, but its timers stand still. */
const sleepForTenMinutes = () => vi.setSystemTime(Date.now() + 600_000);

describe('if the phone sleeps while it waits for the device’s answer over Bluetooth, the device', () => {
  let answer: ReturnType<typeof createDeferred<string>>;
  beforeEach(async () => {
    answer = createDeferred();
    setup.turnBluetoothOn();
    setup.phone.bluetoothSend = () => answer.promise;
    setup.start();
    await setup.untilStep('GET_DEVICE_IDENT');
    await vi.advanceTimersByTimeAsync(25_000);
    sleepForTenMinutes();
  });

  it('can still be set up if it answers within 30 seconds', async () => {
    await vi.advanceTimersByTimeAsync(29_000);
    answer.resolve(JSON.stringify({ ident: NEW_LAMP }));

    await setup.enterNetwork();
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
  });

  it('has no more than 30 seconds', async () => {
    await vi.advanceTimersByTimeAsync(32_000);

    expect(setup.getStep()).toBe('ERROR');
  });
});

describe('if the phone sleeps while it returns to the home network, the phone', () => {
  beforeEach(async () => {
    setup.phone.wifiName = async () => 'TOVRA-123456'; // the phone is still in the device's Wi-Fi
    setup.start();
    await setup.enterNetwork();
    await setup.untilStep('CHECK_NETWORK_STATE');
    await vi.advanceTimersByTimeAsync(25_000);
    sleepForTenMinutes();
  });

  it('can still complete the setup if it returns within 30 seconds', async () => {
    await vi.advanceTimersByTimeAsync(29_000);
    setup.phone.wifiName = async () => 'Home';

    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
  });

  it('has no more than 30 seconds', async () => {
    await vi.advanceTimersByTimeAsync(32_000);

    expect(setup.getStep()).toBe('WIFI_RECONNECT_TIMEOUT');
  });
});

it('if the phone sleeps while the device connects at home, the device has another 45 seconds', async () => {
  await setup.startAndSendNetwork();
  await vi.advanceTimersByTimeAsync(40_000);
  sleepForTenMinutes();

  await vi.advanceTimersByTimeAsync(44_000);
  expect(setup.getStep()).toBe('WAIT_FOR_DEVICE_CONNECTION');

  await vi.advanceTimersByTimeAsync(3_000);
  expect(setup.getStep()).toBe('ERROR_DEVICE_CONNECTION');
});
