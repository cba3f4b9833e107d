import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createDeferred } from '#/core/testing/createDeferred';
import { openPretendSetup } from './testing/openPretendSetup';

let setup: ReturnType<typeof openPretendSetup>;
beforeEach(() => {
  setup = openPretendSetup();
});

// Each time limit starts again when the phone wakes up, because the phone has to reconnect first.
describe('after the phone has slept during a setup', () => {
  /** While a phone sleeps, the clock goes on, but timers stand still. */
  const sleepTenMinutes = () => vi.setSystemTime(Date.now() + 600_000);

  it('the device has its full 45 seconds to connect at home', async () => {
    setup.start();
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
    await vi.advanceTimersByTimeAsync(40_000);

    sleepTenMinutes();

    await vi.advanceTimersByTimeAsync(44_000);
    expect(setup.getStep()).toBe('WAIT_FOR_DEVICE_CONNECTION');
    await vi.advanceTimersByTimeAsync(1000 + 2000); // the app notices the sleep up to two seconds late
    expect(setup.getStep()).toBe('ERROR_DEVICE_CONNECTION');
  });

  it('the device has its full 30 seconds to answer over Bluetooth', async () => {
    setup.turnBluetoothOn();
    const { bluetoothSend } = setup.phone;
    const answer = createDeferred<void>();
    setup.phone.bluetoothSend = async (endpoint, text) => {
      await answer.promise;
      return bluetoothSend(endpoint, text);
    };
    setup.start();
    await setup.untilStep('GET_DEVICE_IDENT');
    await vi.advanceTimersByTimeAsync(10_000);

    sleepTenMinutes();

    await vi.advanceTimersByTimeAsync(25_000); // together with the 10 seconds before the sleep, this is more than 30
    answer.resolve();
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
  });

  it('the phone has its full 30 seconds to return to the home network', async () => {
    setup.phone.wifiName = async () => 'TOVRA-123456'; // the phone is still in the device's Wi-Fi
    setup.start();
    await setup.untilStep('CHECK_NETWORK_STATE');
    await vi.advanceTimersByTimeAsync(20_000);

    sleepTenMinutes();

    await vi.advanceTimersByTimeAsync(25_000); // together with the 20 seconds before the sleep, this is more than 30
    setup.phone.wifiName = async () => 'Home';
    await setup.untilStep('WAIT_FOR_DEVICE_CONNECTION');
  });
});
