import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { openTestSetup, type TestSetup } from './testing/openTestSetup';

let setup: TestSetup;
beforeEach(() => {
  setup = openTestSetup();
});
afterEach(() => setup.close());

// Each time limit starts again when the phone wakes up, because the phone has to reconnect first.
describe('after the phone has slept during a setup', () => {
  it('the device has its full 45 seconds to connect at home', async () => {
    setup.start();
    await setup.untilStep('waiting for the device');
    await setup.passSeconds(40);

    setup.sleepPhone({ minutes: 10 });

    await setup.passSeconds(44);
    expect(setup.getStep()).toBe('waiting for the device');
    await setup.passSeconds(1 + 2); // the app notices the sleep up to two seconds late
    expect(setup.getStep()).toBe('timeout');
  });

  it('the device has its full 30 seconds to answer over Bluetooth', async () => {
    setup.turnBluetoothOn();
    const letDeviceAnswer = holdBluetoothAnswers();
    setup.start();
    await setup.untilStep('identifying the device');
    await setup.passSeconds(10);

    setup.sleepPhone({ minutes: 10 });

    await setup.passSeconds(25); // together with the 10 seconds before the sleep, this is more than 30
    letDeviceAnswer();
    await setup.untilStep('waiting for the device');
  });

  it('the phone has its full 30 seconds to return to the home network', async () => {
    setup.phone.wifiName = async () => 'TOVRA-123456'; // the phone is still in the device's Wi-Fi
    setup.start();
    await setup.untilStep('returning to the home network');
    await setup.passSeconds(20);

    setup.sleepPhone({ minutes: 10 });

    await setup.passSeconds(25); // together with the 20 seconds before the sleep, this is more than 30
    setup.phone.wifiName = async () => 'Home';
    await setup.untilStep('waiting for the device');
  });
});

/** Holds back everything that the device answers over Bluetooth until the returned function is called. */
function holdBluetoothAnswers(): () => void {
  const { bluetoothSend } = setup.phone;
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  setup.phone.bluetoothSend = async (endpoint, text) => {
    await released;
    return bluetoothSend(endpoint, text);
  };
  return release;
}
