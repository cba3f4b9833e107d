import { beforeEach, describe, expect, it, vi } from 'vitest';
import { envelope, PacketType } from '#/communication/framing/packet';
import { appActions } from '#/core/appSlice';
import type { PhoneCalls } from '../../phone/calls';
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

const DEVICE_TIMEOUT = 'OE-DTO';
const WRONG_MESSAGE_TYPE = 'OE-WMT';

interface Failure {
  /** The functions of the phone that behave differently than usual. */
  phone: Partial<PhoneCalls>;
  /** What the user sees. */
  code: string;
  /** For developers. It may be another code. */
  reason: string;
}

async function expectError({ code, reason }: Omit<Failure, 'phone'>) {
  await setup.untilStep('ERROR');
  expect(setup.getContext().error).toEqual({ errorCode: code, message: expect.stringContaining(reason) });
  expect(setup.store.getState().devices).toEqual({}); // the home doesn't contain a half set up device
}

const neverAnswer = () => new Promise<never>(() => {});
const answerWithOtherType = async (id: number) =>
  setup.phoneEvents.tcpData(id, envelope('{}', PacketType.ENCRYPTED));

describe('a setup over the device’s Wi-Fi fails', () => {
  it.each<[string, Failure]>([
    [
      'no device is found',
      { phone: { wifiScan: async () => [] }, code: 'OE-APC', reason: 'no devices found' },
    ],
    [
      'the phone can’t join the device’s Wi-Fi because its location service is off',
      { phone: { wifiJoin: failWith('locationServicesOff') }, code: 'OE-LOS', reason: 'locationServicesOff' },
    ],
    [
      'the phone stays in the home network',
      { phone: { wifiBind: failWith('can’t bind') }, code: 'OE-FWI', reason: 'can’t bind' },
    ],
    [
      'the device refuses connections',
      { phone: { tcpConnect: failWith('refused') }, code: 'OE-CTC', reason: 'refused' },
    ],
    [
      'the device doesn’t answer',
      { phone: { tcpWrite: async () => {} }, code: 'OE-GDI', reason: DEVICE_TIMEOUT },
    ],
    [
      'the device answers with another type of message',
      { phone: { tcpWrite: answerWithOtherType }, code: 'OE-GDI', reason: WRONG_MESSAGE_TYPE },
    ],
  ])('if %s', async (_, { phone, code, reason }) => {
    Object.assign(setup.phone, phone);
    setup.start();
    await expectError({ code, reason });
  });

  it('if the device’s answer is incomplete', async () => {
    setup.device = { ...NEW_LAMP, fw_build: undefined };
    setup.start();
    await expectError({ code: 'OE-GDI', reason: 'fw_build' });
  });
});

describe('a setup over Bluetooth fails if the device', () => {
  beforeEach(() => setup.turnBluetoothOn());

  it.each<[string, Failure]>([
    [
      'has no proof of possession',
      { phone: { bluetoothProof: failWith('no proof') }, code: 'OE-BLE_ERR', reason: 'no proof' },
    ],
    ['doesn’t answer', { phone: { bluetoothSend: neverAnswer }, code: 'OE-GDI', reason: DEVICE_TIMEOUT }],
    [
      'lists no networks',
      { phone: { bluetoothNetworks: neverAnswer }, code: 'OE-RSC', reason: DEVICE_TIMEOUT },
    ],
    [
      'can’t scan for networks',
      { phone: { bluetoothNetworks: failWith('no scan') }, code: 'OE-RSC', reason: 'no scan' },
    ],
  ])('%s', async (_, { phone, code, reason }) => {
    Object.assign(setup.phone, phone);
    setup.start();
    await expectError({ code, reason });
  });

  it('doesn’t accept its keys', async () => {
    setup.start();
    await setup.untilStep('DISPLAY_DEVICE_INFO');
    setup.phone.bluetoothSend = neverAnswer;
    await setup.enterNetwork();
    await expectError({ code: 'OE-SDA', reason: DEVICE_TIMEOUT });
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
