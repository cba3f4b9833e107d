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
describe('the setup fails with', () => {
  const DEVICE_TIMEOUT = 'OE-DTO';
  const WRONG_MESSAGE_TYPE = 'OE-WMT';
  const neverAnswer = () => new Promise<never>(() => {});

  async function expectError(errorCode: string, reason: string) {
    await setup.untilStep('ERROR');
    expect(setup.getContext().error).toEqual({ errorCode, message: expect.stringContaining(reason) });
    expect(setup.store.getState().devices).toEqual({}); // the home doesn't contain a half set up device
  }

  /** The situation changes some functions of the phone, or what the device reports. */
  type ErrorCase = [errorCode: string, name: string, { situation: () => void; reason: string }];

  it.each<ErrorCase>([
    [
      'OE-APC',
      'no device is found',
      { situation: () => (setup.phone.wifiScan = async () => []), reason: 'no devices found' },
    ],
    [
      'OE-LOS',
      'the phone can’t join the device’s Wi-Fi because its location service is off',
      {
        situation: () => (setup.phone.wifiJoin = failWith('locationServicesOff')),
        reason: 'locationServicesOff',
      },
    ],
    [
      'OE-FWI',
      'the phone stays in the home network',
      { situation: () => (setup.phone.wifiBind = failWith('can’t bind')), reason: 'can’t bind' },
    ],
    [
      'OE-CTC',
      'the device refuses connections',
      { situation: () => (setup.phone.tcpConnect = failWith('refused')), reason: 'refused' },
    ],
    [
      'OE-GDI',
      'the device doesn’t answer',
      { situation: () => (setup.phone.tcpWrite = async () => {}), reason: DEVICE_TIMEOUT },
    ],
    [
      'OE-GDI',
      'the device answers with another type of message',
      {
        situation() {
          const answer = envelope('{}', PacketType.ENCRYPTED);
          setup.phone.tcpWrite = async (id) => setup.phoneEvents.tcpData(id, answer);
        },
        reason: WRONG_MESSAGE_TYPE,
      },
    ],
    [
      'OE-GDI',
      'the device’s answer is incomplete',
      { situation: () => (setup.device = { ...NEW_LAMP, fw_build: undefined }), reason: 'fw_build' },
    ],
  ])('%s if %s', async (errorCode, _, { situation, reason }) => {
    situation();
    setup.start();

    await expectError(errorCode, reason);
  });

  it.each<ErrorCase>([
    [
      'OE-BLE_ERR',
      'has no proof of possession',
      { situation: () => (setup.phone.bluetoothProof = failWith('no proof')), reason: 'no proof' },
    ],
    [
      'OE-GDI',
      'doesn’t answer',
      { situation: () => (setup.phone.bluetoothSend = neverAnswer), reason: DEVICE_TIMEOUT },
    ],
    [
      'OE-RSC',
      'lists no networks',
      { situation: () => (setup.phone.bluetoothNetworks = neverAnswer), reason: DEVICE_TIMEOUT },
    ],
    [
      'OE-RSC',
      'can’t scan for networks',
      { situation: () => (setup.phone.bluetoothNetworks = failWith('no scan')), reason: 'no scan' },
    ],
  ])('%s if a device with Bluetooth %s', async (errorCode, _, { situation, reason }) => {
    setup.turnBluetoothOn();
    situation();
    setup.start();

    await expectError(errorCode, reason);
  });

  it('OE-SDA if a device with Bluetooth doesn’t accept its keys', async () => {
    setup.turnBluetoothOn();
    setup.start();
    await setup.untilStep('DISPLAY_DEVICE_INFO');
    setup.phone.bluetoothSend = neverAnswer;
    await setup.enterNetwork();

    await expectError('OE-SDA', DEVICE_TIMEOUT);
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
    setup.device = NEW_LAMP;
    setup.phone.bluetoothNetworks = failWith('connection lost');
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

  /** Taps "Retry". Expects that the new attempt begins with these calls, and creates a new key for the device. */
  async function retryAndExpect(calls: object[]) {
    const keyBeforeRetry = setup.getContext().aesKey;
    setup.calls.length = 0;

    setup.send({ type: 'RETRY' });

    await setup.eventually(() => {
      expect(setup.calls.slice(0, calls.length)).toEqual(calls);
      expect(setup.getContext().aesKey).not.toBe(keyBeforeRetry);
    });
  }
});
