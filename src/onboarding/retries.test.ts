import { beforeEach, describe, expect, it, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import { NEW_LAMP } from './testing/newLamp';
import { failWith, openPretendSetup } from './testing/openPretendSetup';

/*
 * To set up a new device, the phone connects to it over Bluetooth, or joins the Wi-Fi that the device opens for this. In
 * `setup.calls`, a build setting appears as its name: <ACCESS_POINT_PWD>.
 */
vi.mock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => `<${key}>` }));

let setup: ReturnType<typeof openPretendSetup>;
beforeEach(() => {
  setup = openPretendSetup();
});

it.each([
  ['searches for devices over Bluetooth three times', { call: 'bluetoothScan', times: 3 }],
  ['tries to join a device’s Wi-Fi six times', { call: 'wifiJoin', times: 6 }],
] as const)('before each error, the phone %s', async (_, { call, times }) => {
  setup.phone.bluetoothScan = async () => [];
  setup.phone.wifiJoin = failWith('can’t join');
  const attempts = vi.spyOn(setup.phone, call);

  setup.start();
  await setup.untilStep('ERROR');
  expect(attempts).toHaveBeenCalledTimes(times);
  attempts.mockClear();

  setup.send({ type: 'RETRY' });
  await setup.untilStep('ERROR');
  expect(attempts).toHaveBeenCalledTimes(times);
});

describe('if the user taps "Retry" after an error, the device gets a new key, and the phone', () => {
  beforeEach(() => {
    setup.identify = () => ({}); // The device reports nothing, so the setup fails after the phone has connected.
  });

  const getKey = () => setup.getContext().aesKey;

  /** Makes the device report its data, then taps "Retry". Returns what the phone does and sends after the tap. */
  async function retry() {
    setup.identify = () => NEW_LAMP;
    setup.calls.length = 0;
    setup.send({ type: 'RETRY' });
    await setup.untilStep('DISPLAY_DEVICE_INFO');
    return setup.calls;
  }

  it('connects at once if it is still in the device’s Wi-Fi', async () => {
    setup.start();
    await setup.untilStep('ERROR');
    setup.phone.wifiName = async () => 'TOVRA-123456'; // the device's Wi-Fi
    const oldKey = getKey();

    expect(await retry()).toEqual([
      { call: 'wifiBind', isBound: true },
      { call: 'tcpConnect', host: '10.42.42.10', port: 2223 }, // the same for every new device
      { call: 'tcpWrite', text: '{"type":"scan_wifi"}' },
    ]);
    expect(getKey()).not.toBe(oldKey);
  });

  it('joins the device’s Wi-Fi again if it has returned to the home network', async () => {
    setup.start();
    await setup.untilStep('ERROR');
    setup.phone.wifiName = async () => 'Home';
    const oldKey = getKey();

    expect(await retry()).toEqual([
      // The device can only be found again when the phone has ended all connections to it, of whatever kind.
      { call: 'bluetoothDisconnect' },
      { call: 'wifiBind', isBound: false },
      { call: 'wifiJoin', ssid: 'TOVRA-123456', password: '<ACCESS_POINT_PWD>' },
      { call: 'wifiBind', isBound: true },
      { call: 'tcpConnect', host: '10.42.42.10', port: 2223 },
      { call: 'tcpWrite', text: '{"type":"scan_wifi"}' },
    ]);
    expect(getKey()).not.toBe(oldKey);
  });

  it('connects over Bluetooth again if it was connected over Bluetooth', async () => {
    setup.turnBluetoothOn();
    setup.start();
    await setup.untilStep('ERROR');
    const oldKey = getKey();

    expect(await retry()).toEqual([
      { call: 'bluetoothDisconnect' },
      { call: 'wifiBind', isBound: false },
      { call: 'bluetoothConnect', serviceUuid: 'lamp' },
      { call: 'bluetoothSend', endpoint: 'pmr-id', text: 'identify' },
    ]);
    expect(getKey()).not.toBe(oldKey);
  });

  // Admins can set up devices that only exist in software, and have an address in the home network.
  it('connects to a virtual device at once', async () => {
    setup.store.dispatch(appActions.setSkipAP(true));
    setup.store.dispatch(appActions.setVirtualDeviceIP('127.0.20.9'));
    setup.start();
    await setup.untilStep('VIRTUAL_DEVICE');
    setup.send({ type: 'SUBMIT' });
    await setup.untilStep('ERROR');
    const oldKey = getKey();

    expect(await retry()).toEqual([
      { call: 'wifiBind', isBound: true },
      { call: 'tcpConnect', host: '127.0.20.9', port: 2223 },
      { call: 'tcpWrite', text: '{"type":"scan_wifi"}' },
    ]);
    expect(getKey()).not.toBe(oldKey);
  });
});
