import { beforeEach, expect, it, vi } from 'vitest';
import { sleep } from '#/core/time';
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
  await setup.untilStep('GET_DEVICE_IDENT');
  await vi.advanceTimersByTimeAsync(25_000);

  sleepForTenMinutes();

  await vi.advanceTimersByTimeAsync(29_000);
  expect(setup.getStep()).toBe('GET_DEVICE_IDENT');
  await vi.advanceTimersByTimeAsync(3000);
  expect(setup.getStep()).toBe('ERROR');
});

it('if the phone sleeps before it returns to the home network, it has another 30 seconds', async () => {
  setup.phone.wifiName = async () => 'TOVRA-123456'; // the phone stays in the device's Wi-Fi
  setup.start();
  await setup.enterNetwork();
  await setup.untilStep('CHECK_NETWORK_STATE');
  await vi.advanceTimersByTimeAsync(25_000);

  sleepForTenMinutes();

  await vi.advanceTimersByTimeAsync(29_000);
  expect(setup.getStep()).toBe('CHECK_NETWORK_STATE');
  await vi.advanceTimersByTimeAsync(3000);
  expect(setup.getStep()).toBe('WIFI_RECONNECT_TIMEOUT');
});

it('if the phone sleeps before the device connects at home, the device has another 45 seconds', async () => {
  setup.start();
  await setup.enterNetwork();
  await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
  await vi.advanceTimersByTimeAsync(40_000);

  sleepForTenMinutes();

  await vi.advanceTimersByTimeAsync(44_000);
  expect(setup.getStep()).toBe('WAIT_FOR_DEVICE_CONNECTION');
  await vi.advanceTimersByTimeAsync(3000);
  expect(setup.getStep()).toBe('ERROR_DEVICE_CONNECTION');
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
});

it('the setup goes on if the phone sleeps before it returns to the home network', async () => {
  setup.phone.wifiName = async () => 'TOVRA-123456'; // the device's Wi-Fi
  setup.start();
  await setup.enterNetwork();
  await setup.untilStep('CHECK_NETWORK_STATE');

  sleepForTenMinutes();
  await vi.advanceTimersByTimeAsync(3000); // by now, the app has noticed the sleep
  setup.phone.wifiName = async () => 'Home';

  await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
});

/** While a phone sleeps, its clock goes on, but its timers stand still. */
function sleepForTenMinutes() {
  vi.setSystemTime(Date.now() + 600_000);
}
