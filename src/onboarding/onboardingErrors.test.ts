import { beforeEach, describe, expect, it, vi } from 'vitest';
import { envelope, PacketType } from '#/communication/framing/packet';
import { appActions } from '#/core/appSlice';
import type { PhoneCalls } from '../../phone/calls';
import { failWith, NEW_LAMP, openPretendSetup } from './testing/openPretendSetup';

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
describe('the error code is', () => {
  const DEVICE_TIMEOUT = 'OE-DTO';
  const WRONG_MESSAGE_TYPE = 'OE-WMT';

  interface Fault {
    /** The functions of the phone that work differently. */
    phone?: Partial<PhoneCalls>;
    device?: Partial<typeof NEW_LAMP>;
    reason: string;
  }
  type Row = [errorCode: string, cause: string, fault: Fault];

  async function expectError(errorCode: string, { phone, device = NEW_LAMP, reason }: Fault) {
    Object.assign(setup.phone, phone);
    setup.device = device;
    setup.start();
    await setup.untilStep('ERROR');
    expect(setup.getContext().error).toEqual({ errorCode, message: expect.stringContaining(reason) });
    expect(setup.store.getState().devices).toEqual({});
  }

  const neverAnswer = () => new Promise<never>(() => {});
  const sendOtherType: PhoneCalls['tcpWrite'] = async (id) =>
    setup.phoneEvents.tcpData(id, envelope('{}', PacketType.ENCRYPTED));

  it.each<Row>([
    ['OE-APC', 'no device is found', { phone: { wifiScan: async () => [] }, reason: 'no devices found' }],
    [
      'OE-LOS',
      'the location service is off',
      { phone: { wifiJoin: failWith('locationServicesOff') }, reason: 'locationServicesOff' },
    ],
    [
      'OE-FWI',
      'the phone stays in the home network',
      { phone: { wifiBind: failWith('can’t bind') }, reason: 'can’t bind' },
    ],
    [
      'OE-CTC',
      'the device refuses connections',
      { phone: { tcpConnect: failWith('refused') }, reason: 'refused' },
    ],
    ['OE-GDI', 'the device doesn’t answer', { phone: { tcpWrite: async () => {} }, reason: DEVICE_TIMEOUT }],
    [
      'OE-GDI',
      'the answer has another type',
      { phone: { tcpWrite: sendOtherType }, reason: WRONG_MESSAGE_TYPE },
    ],
    [
      'OE-GDI',
      'the answer is incomplete',
      { device: { ...NEW_LAMP, fw_build: undefined }, reason: 'fw_build' },
    ],
  ])('%s if %s', (errorCode, _, fault) => expectError(errorCode, fault));

  const refuseKeys: PhoneCalls['bluetoothSend'] = async (endpoint) =>
    endpoint === 'pmr-data' /* the keys */ ? neverAnswer() : JSON.stringify({ ident: NEW_LAMP });

  it.each<Row>([
    [
      'OE-BLE_ERR',
      'has no proof of possession',
      { phone: { bluetoothProof: failWith('none') }, reason: 'none' },
    ],
    ['OE-GDI', 'doesn’t answer', { phone: { bluetoothSend: neverAnswer }, reason: DEVICE_TIMEOUT }],
    ['OE-RSC', 'lists no networks', { phone: { bluetoothNetworks: neverAnswer }, reason: DEVICE_TIMEOUT }],
    ['OE-RSC', 'can’t scan', { phone: { bluetoothNetworks: failWith('no scan') }, reason: 'no scan' }],
    ['OE-SDA', 'doesn’t accept its keys', { phone: { bluetoothSend: refuseKeys }, reason: DEVICE_TIMEOUT }],
  ])('%s if a device with Bluetooth %s', async (errorCode, _, fault) => {
    setup.turnBluetoothOn();
    await expectError(errorCode, fault);
  });
});

it.each([
  ['searches three times over Bluetooth', { call: 'bluetoothScan', attempts: 3 }],
  ['tries six times to join the device’s Wi-Fi', { call: 'wifiJoin', attempts: 6 }],
] as const)(
  'the app %s before it reports an error, and as often after a retry',
  async (_, { call, attempts }) => {
    const phone = { bluetoothScan: vi.fn(async () => []), wifiJoin: vi.fn(failWith('can’t join')) };
    Object.assign(setup.phone, phone);

    setup.start();
    await setup.untilStep('ERROR');
    expect(phone[call]).toHaveBeenCalledTimes(attempts);

    setup.send({ type: 'RETRY' });
    await setup.untilStep('ERROR');
    expect(phone[call]).toHaveBeenCalledTimes(2 * attempts);
  },
);

describe('if the user taps "Retry" after an error, the phone', () => {
  /** The device can only be found again when the phone has ended all connections to it, of whatever kind. */
  const END_ALL_CONNECTIONS = [{ call: 'bluetoothDisconnect' }, { call: 'wifiBind', isBound: false }];
  /** Makes the setup fail after the phone has connected to the device. */
  const DEVICE_WITHOUT_DATA = {};

  it('connects to the device at once if it is still in the device’s Wi-Fi', async () => {
    setup.device = DEVICE_WITHOUT_DATA;
    setup.start();
    await setup.untilStep('ERROR');
    setup.phone.wifiName = async () => 'TOVRA-123456'; // the device's Wi-Fi

    await retryAndExpect([
      { call: 'wifiBind', isBound: true },
      { call: 'tcpConnect', host: '10.42.42.10', port: 2223 }, // the same for every new device
    ]);
  });

  it('joins the device’s Wi-Fi again if it has returned to the home network', async () => {
    setup.device = DEVICE_WITHOUT_DATA;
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
    setup.store.dispatch(appActions.setSkipAP(true));
    setup.store.dispatch(appActions.setVirtualDeviceIP('127.0.20.9'));
    setup.device = DEVICE_WITHOUT_DATA;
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
