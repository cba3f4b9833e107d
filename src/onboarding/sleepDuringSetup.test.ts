import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { NEW_LAMP } from './testing/newLamp';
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
    let answer = (_text: string) => {}; // the device doesn't answer until the test calls this function
    setup.phone.bluetoothSend = () =>
      new Promise((resolve) => {
        answer = resolve;
      });
    setup.start();
    await setup.untilStep('identifying the device');
    await setup.passSeconds(10);

    setup.sleepPhone({ minutes: 10 });

    await setup.passSeconds(25); // together with the 10 seconds before the sleep, this is more than 30
    answer(JSON.stringify({ ident: NEW_LAMP }));
    await setup.untilStep('sending the keys'); // the app has accepted the answer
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
