import { beforeEach, describe, expect, it, vi } from 'vitest';
import { envelope, PacketType } from '#/communication/framing/packet';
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

// The user sees the code. The reason is only for developers, and may be another code.
describe('the setup fails', () => {
  const DEVICE_TIMEOUT = 'OE-DTO';
  const WRONG_MESSAGE_TYPE = 'OE-WMT';
  const neverAnswer = () => new Promise<never>(() => {});

  async function expectError(errorCode: string, reason: string) {
    await setup.untilStep('ERROR');
    expect(setup.getContext().error).toEqual({ errorCode, message: expect.stringContaining(reason) });
    expect(setup.store.getState().devices).toEqual({}); // the home doesn't contain a half set up device
  }

  describe('over the device’s Wi-Fi with', () => {
    it('OE-APC if no device is found', async () => {
      setup.phone.wifiScan = async () => [];
      setup.start();
      await expectError('OE-APC', 'no devices found');
    });

    it('OE-LOS if the phone can’t join the device’s Wi-Fi because its location service is off', async () => {
      setup.phone.wifiJoin = failWith('locationServicesOff');
      setup.start();
      await expectError('OE-LOS', 'locationServicesOff');
    });

    it('OE-FWI if the phone stays in the home network', async () => {
      setup.phone.wifiBind = failWith('can’t bind');
      setup.start();
      await expectError('OE-FWI', 'can’t bind');
    });

    it('OE-CTC if the device refuses connections', async () => {
      setup.phone.tcpConnect = failWith('refused');
      setup.start();
      await expectError('OE-CTC', 'refused');
    });

    it('OE-GDI if the device doesn’t answer', async () => {
      setup.phone.tcpWrite = async () => {};
      setup.start();
      await expectError('OE-GDI', DEVICE_TIMEOUT);
    });

    it('OE-GDI if the device answers with another type of message', async () => {
      const answer = envelope('{}', PacketType.ENCRYPTED);
      setup.phone.tcpWrite = async (id) => setup.phoneEvents.tcpData(id, answer);
      setup.start();
      await expectError('OE-GDI', WRONG_MESSAGE_TYPE);
    });

    it('OE-GDI if the device’s answer is incomplete', async () => {
      setup.device = { ...NEW_LAMP, fw_build: undefined };
      setup.start();
      await expectError('OE-GDI', 'fw_build');
    });
  });

  describe('over Bluetooth with', () => {
    beforeEach(() => setup.turnBluetoothOn());

    it('OE-BLE_ERR if the device has no proof of possession', async () => {
      setup.phone.bluetoothProof = failWith('no proof');
      setup.start();
      await expectError('OE-BLE_ERR', 'no proof');
    });

    it('OE-GDI if the device doesn’t answer', async () => {
      setup.phone.bluetoothSend = neverAnswer;
      setup.start();
      await expectError('OE-GDI', DEVICE_TIMEOUT);
    });

    it('OE-RSC if the device lists no networks', async () => {
      setup.phone.bluetoothNetworks = neverAnswer;
      setup.start();
      await expectError('OE-RSC', DEVICE_TIMEOUT);
    });

    it('OE-RSC if the device can’t scan for networks', async () => {
      setup.phone.bluetoothNetworks = failWith('no scan');
      setup.start();
      await expectError('OE-RSC', 'no scan');
    });

    it('OE-SDA if the device doesn’t accept its keys', async () => {
      setup.start();
      await setup.untilStep('DISPLAY_DEVICE_INFO');
      setup.phone.bluetoothSend = neverAnswer;
      await setup.enterNetwork();
      await expectError('OE-SDA', DEVICE_TIMEOUT);
    });
  });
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

  it('connects to the device at once if it is still in the device’s Wi-Fi', async () => {
    setup.device = {}; // sends no data, so the setup fails after the phone has connected
    setup.start();
    await setup.untilStep('ERROR');
    setup.phone.wifiName = async () => 'TOVRA-123456'; // the device's Wi-Fi

    await retryAndExpect([
      { call: 'wifiBind', isBound: true },
      { call: 'tcpConnect', host: '10.42.42.10', port: 2223 }, // the same for every new device
    ]);
  });

  it('joins the device’s Wi-Fi again if it has returned to the home network', async () => {
    setup.device = {}; // sends no data, so the setup fails after the phone has connected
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
    setup.phone.bluetoothNetworks = failWith('connection lost');
    setup.start();
    await setup.untilStep('ERROR');

    await retryAndExpect([...END_ALL_CONNECTIONS, { call: 'bluetoothConnect', serviceUuid: 'lamp' }]);
  });

  // Admins can set up devices that only exist in software, and have an address in the home network.
  it('connects to a virtual device at once', async () => {
    setup.device = {}; // sends no data, so the setup fails after the phone has connected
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

  /** Taps "Retry". Expects that the new attempt begins with these calls, and creates a new key for the device. */
  async function retryAndExpect(calls: object[]) {
    const keyBeforeRetry = setup.getContext().aesKey;
    setup.calls.length = 0;

    setup.send({ type: 'RETRY' });

    await setup.untilStep('ERROR');
    expect(setup.calls.slice(0, calls.length)).toEqual(calls);
    expect(setup.getContext().aesKey).not.toBe(keyBeforeRetry);
  }
});
