import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createDeferred } from '#/core/testing/createDeferred';
import type { OnboardingSteps } from './onboardingSteps';
import { NEW_LAMP, openPretendSetup } from './testing/openPretendSetup';

// When a phone wakes up, it has to reconnect first. So each time limit of a setup starts again.

let setup: ReturnType<typeof openPretendSetup>;
beforeEach(() => {
  setup = openPretendSetup();
});

/**
 * Lets the phone sleep in the last seconds of a step's time limit, and then lets the new limit pass, except for its last
 * second.
 */
async function sleepDuring(step: OnboardingSteps, { limit }: { limit: number }) {
  await setup.untilStep(step);
  await vi.advanceTimersByTimeAsync((limit - 5) * 1000);

  vi.setSystemTime(Date.now() + 600_000); // while a phone sleeps, the clock goes on, but timers stand still

  await vi.advanceTimersByTimeAsync((limit - 1) * 1000);
  expect(setup.getStep()).toBe(step);
}
const LAST_SECOND = 1000 + 2000; // the app notices the sleep up to two seconds late

describe('if the phone sleeps while it waits for the device’s answer over Bluetooth, the device', () => {
  let answer: ReturnType<typeof createDeferred<string>>;
  beforeEach(async () => {
    answer = createDeferred();
    setup.turnBluetoothOn();
    setup.phone.bluetoothSend = () => answer.promise;
    setup.start();
    await sleepDuring('GET_DEVICE_IDENT', { limit: 30 });
  });

  it('can still be set up if it answers within 30 seconds', async () => {
    answer.resolve(JSON.stringify({ ident: NEW_LAMP }));

    await setup.enterNetwork();
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
  });

  it('has no more than 30 seconds', async () => {
    await vi.advanceTimersByTimeAsync(LAST_SECOND);

    expect(setup.getStep()).toBe('ERROR');
  });
});

describe('if the phone sleeps while it returns to the home network, the phone', () => {
  beforeEach(async () => {
    setup.phone.wifiName = async () => 'TOVRA-123456'; // the phone is still in the device's Wi-Fi
    setup.start();
    await setup.enterNetwork();
    await sleepDuring('CHECK_NETWORK_STATE', { limit: 30 });
  });

  it('can still complete the setup if it returns within 30 seconds', async () => {
    setup.phone.wifiName = async () => 'Home';

    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
  });

  it('has no more than 30 seconds', async () => {
    await vi.advanceTimersByTimeAsync(LAST_SECOND);

    expect(setup.getStep()).toBe('WIFI_RECONNECT_TIMEOUT');
  });
});

it('if the phone sleeps while the device connects at home, the device has another 45 seconds', async () => {
  setup.start();
  await setup.enterNetwork();
  await sleepDuring('WAIT_FOR_DEVICE_CONNECTION', { limit: 45 });

  await vi.advanceTimersByTimeAsync(LAST_SECOND);

  expect(setup.getStep()).toBe('ERROR_DEVICE_CONNECTION');
});
