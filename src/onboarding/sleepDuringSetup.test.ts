import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { OnboardingSteps } from './onboardingSteps';
import { openPretendSetup } from './testing/openPretendSetup';

let setup: ReturnType<typeof openPretendSetup>;
beforeEach(() => {
  setup = openPretendSetup();
});

// The phone has to reconnect first when it wakes up.
describe('a time limit starts again when the phone wakes up:', () => {
  it('the 30 seconds in which the device has to answer over Bluetooth', async () => {
    setup.turnBluetoothOn();
    setup.phone.bluetoothSend = () => new Promise(() => {}); // no answer
    setup.start();

    await expectNewLimitAfterSleep({ step: 'GET_DEVICE_IDENT', seconds: 30 });
  });

  it('the 30 seconds in which the phone has to return to the home network', async () => {
    setup.phone.wifiName = async () => 'TOVRA-123456'; // the phone stays in the device's Wi-Fi
    setup.start();
    await setup.enterNetwork();

    await expectNewLimitAfterSleep({ step: 'CHECK_NETWORK_STATE', seconds: 30 });
  });

  it('the 45 seconds in which the device has to connect at home', async () => {
    setup.start();
    await setup.enterNetwork();

    await expectNewLimitAfterSleep({ step: 'WAIT_FOR_DEVICE_CONNECTION', seconds: 45 });
  });

  async function expectNewLimitAfterSleep({ step, seconds }: { step: OnboardingSteps; seconds: number }) {
    await setup.untilStep(step);
    await vi.advanceTimersByTimeAsync((seconds - 5) * 1000);

    vi.setSystemTime(Date.now() + 600_000); // while a phone sleeps, the clock goes on, but timers stand still

    await vi.advanceTimersByTimeAsync((seconds - 1) * 1000);
    expect(setup.getStep()).toBe(step);
    await vi.advanceTimersByTimeAsync(1000 + 2000); // the app notices the sleep up to two seconds late
    expect(setup.getStep()).not.toBe(step);
  }
});
