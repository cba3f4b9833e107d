import { beforeEach, expect, it, vi } from 'vitest';
import { sleep } from '#/core/time';
import type { OnboardingSteps } from './onboardingSteps';
import { NEW_LAMP } from './testing/newLamp';
import { openPretendSetup } from './testing/openPretendSetup';

// When a phone wakes up, it has to reconnect first. So each time limit of a setup starts again. The app notices the sleep up
// to two seconds late, so the new limit may end that much later.

let setup: ReturnType<typeof openPretendSetup>;
beforeEach(() => {
  setup = openPretendSetup();
});

it('if the phone sleeps before the device answers over Bluetooth, the device has another 30 seconds', async () => {
  setup.turnBluetoothOn();
  setup.phone.bluetoothSend = () => new Promise(() => {}); // never answers
  setup.start();

  await sleepAndExpectNewLimit({ step: 'GET_DEVICE_IDENT', seconds: 30, error: 'ERROR' });
});

it('if the phone sleeps before it returns to the home network, it has another 30 seconds', async () => {
  setup.phone.wifiName = async () => 'TOVRA-123456'; // the phone stays in the device's Wi-Fi
  setup.start();
  await setup.enterNetwork();

  await sleepAndExpectNewLimit({ step: 'CHECK_NETWORK_STATE', seconds: 30, error: 'WIFI_RECONNECT_TIMEOUT' });
});

it('if the phone sleeps before the device connects at home, the device has another 45 seconds', async () => {
  setup.start();
  await setup.enterNetwork();

  await sleepAndExpectNewLimit({
    step: 'WAIT_FOR_DEVICE_CONNECTION',
    seconds: 45,
    error: 'ERROR_DEVICE_CONNECTION',
  });
});

it('the device’s answer over Bluetooth still counts if the phone has slept in the meantime', async () => {
  setup.turnBluetoothOn();
  setup.phone.bluetoothSend = async () => {
    sleepForTenMinutes();
    await sleep(29_000); // the device may take up to 30 seconds
    return JSON.stringify({ ident: NEW_LAMP });
  };
  setup.start();

  await setup.untilStep('DISPLAY_DEVICE_INFO');
  expect(setup.getContext().device).toEqual(NEW_LAMP);
});

/** While a phone sleeps, its clock goes on, but its timers stand still. */
function sleepForTenMinutes() {
  vi.setSystemTime(Date.now() + 600_000);
}

interface Limit {
  /** The step that has the time limit. */
  step: OnboardingSteps;
  seconds: number;
  /** The step that follows when the time is up. */
  error: OnboardingSteps;
}

/** Lets the phone sleep five seconds before the end of a limit. Expects that the whole limit starts again after that. */
async function sleepAndExpectNewLimit({ step, seconds, error }: Limit) {
  await setup.untilStep(step);
  await vi.advanceTimersByTimeAsync((seconds - 5) * 1000);
  sleepForTenMinutes();

  await vi.advanceTimersByTimeAsync((seconds - 1) * 1000);
  expect(setup.getStep()).toBe(step);

  await vi.advanceTimersByTimeAsync(3000);
  expect(setup.getStep()).toBe(error);
}
