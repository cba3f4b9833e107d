import { beforeEach, describe, expect, it, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import { NEW_LAMP } from './testing/newLamp';
import { openPretendSetup } from './testing/openPretendSetup';

/*
 * To set up a new device, the phone connects to it over Bluetooth, or joins the Wi-Fi that the device opens for this. In
 * `setup.calls`, a build setting appears as its name: <ACCESS_POINT_PWD>.
 */
vi.mock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => `<${key}>` }));

let setup: ReturnType<typeof openPretendSetup>;
beforeEach(() => {
  setup = openPretendSetup();
});

it('before each error, the app searches three times over Bluetooth and tries six times to join a Wi-Fi', async () => {
  const searchOverBluetooth = vi.spyOn(setup.phone, 'bluetoothScan').mockResolvedValue([]);
  const joinWifi = vi.spyOn(setup.phone, 'wifiJoin').mockRejectedValue(new Error('can’t join'));

  setup.start();
  await setup.untilStep('ERROR');
  expect(searchOverBluetooth).toHaveBeenCalledTimes(3);
  expect(joinWifi).toHaveBeenCalledTimes(6);

  setup.send({ type: 'RETRY' });
  await setup.untilStep('ERROR');
  expect(searchOverBluetooth).toHaveBeenCalledTimes(2 * 3);
  expect(joinWifi).toHaveBeenCalledTimes(2 * 6);
});

describe('if the user taps "Retry" after an error, the phone', () => {
  /** The device can only be found again when the phone has ended all connections to it, of whatever kind. */
  const END_ALL_CONNECTIONS = [{ call: 'bluetoothDisconnect' }, { call: 'wifiBind', isBound: false }];

  beforeEach(() => {
    setup.device = {}; // sends no data, so the setup fails after the phone has connected
  });

  it('connects to the device at once if it is still in the device’s Wi-Fi', async () => {
    setup.start();
    await setup.untilStep('ERROR');
    setup.phone.wifiName = async () => 'TOVRA-123456'; // the device's Wi-Fi

    await retryAndExpect([
      { call: 'wifiBind', isBound: true },
      { call: 'tcpConnect', host: '10.42.42.10', port: 2223 }, // the same for every new device
    ]);
  });

  it('joins the device’s Wi-Fi again if it has returned to the home network', async () => {
    setup.start();
    await setup.untilStep('ERROR');
    setup.phone.wifiName = async () => 'Home';

    await retryAndExpect([
      ...END_ALL_CONNECTIONS,
      { call: 'wifiJoin', ssid: 'TOVRA-123456', password: '<ACCESS_POINT_PWD>' },
    ]);
  });

  it('connects over Bluetooth again if it was connected over Bluetooth', async () => {
    setup.turnBluetoothOn();
    setup.start();
    await setup.untilStep('ERROR');

    await retryAndExpect([...END_ALL_CONNECTIONS, { call: 'bluetoothConnect', serviceUuid: 'lamp' }]);
  });

  // Admins can set up devices that only exist in software, and have an address in the home network.
  it('connects to a virtual device at once', async () => {
    setup.store.dispatch(appActions.setSkipAP(true));
    setup.store.dispatch(appActions.setVirtualDeviceIP('127.0.20.9'));
    setup.start();
    await setup.untilStep('VIRTUAL_DEVICE');
    setup.send({ type: 'SUBMIT' });
    await setup.untilStep('ERROR');

    await retryAndExpect([
      { call: 'wifiBind', isBound: true },
      { call: 'tcpConnect', host: '127.0.20.9', port: 2223 },
    ]);
  });

  /** Taps "Retry". Expects that the new attempt begins with these calls, creates a new key for the device, and succeeds. */
  async function retryAndExpect(calls: object[]) {
    const keyBeforeRetry = setup.getContext().aesKey;
    setup.calls.length = 0;
    setup.device = NEW_LAMP; // sends its data this time

    setup.send({ type: 'RETRY' });

    await setup.untilStep('DISPLAY_DEVICE_INFO');
    expect(setup.calls.slice(0, calls.length)).toEqual(calls);
    expect(setup.getContext().aesKey).not.toBe(keyBeforeRetry);
  }
});
