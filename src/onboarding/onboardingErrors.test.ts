import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { envelope, PacketType } from '#/communication/framing/packet';
import { appActions } from '#/core/appSlice';
import { NEW_LAMP } from './testing/newLamp';
import { failWith, neverAnswer, openTestSetup, type TestSetup } from './testing/openTestSetup';

vi.mock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => `<${key}>` }));

let setup: TestSetup;
beforeEach(() => {
  setup = openTestSetup();
});
afterEach(() => setup.close());

describe('shows a separate error code', () => {
  async function expectError(errorCode: string, message: string) {
    setup.start();
    await setup.reach('ERROR');
    expect(setup.getContext().error).toEqual({ errorCode, message: expect.stringContaining(message) });
    expect(setup.store.getState().devices).toEqual({});
  }

  it('if no device is found', async () => {
    setup.phone.wifiScan = async () => [];
    await expectError('OE-APC', 'no devices found');
  });

  it('if the phone may not join the device’s Wi-Fi', async () => {
    setup.phone.wifiJoin = failWith('locationServicesOff');
    await expectError('OE-LOS', 'locationServicesOff');
  });

  it('if the phone stays in the home network', async () => {
    setup.phone.wifiBind = failWith('can’t bind');
    await expectError('OE-FWI', 'can’t bind');
  });

  it('if the device refuses connections', async () => {
    setup.phone.tcpConnect = failWith('refused');
    await expectError('OE-CTC', 'refused');
  });

  it('if the device doesn’t answer', async () => {
    setup.phone.tcpWrite = async () => {};
    await expectError('OE-GDI', 'OE-DTO');
  });

  it('if the device answers with another type of message', async () => {
    setup.phone.tcpWrite = async (id) => setup.phoneEvents.tcpData(id, envelope('{}', PacketType.ENCRYPTED));
    await expectError('OE-GDI', 'OE-WMT');
  });

  it('if the device’s answer is incomplete', async () => {
    setup.device = { ...NEW_LAMP, fw_build: undefined };
    await expectError('OE-GDI', 'fw_build');
  });

  describe('over Bluetooth', () => {
    beforeEach(() => setup.turnBluetoothOn());

    it('if the device has no proof of possession', async () => {
      setup.phone.bluetoothProof = failWith('no proof');
      await expectError('OE-BLE_ERR', 'no proof');
    });

    it('if the device doesn’t answer', async () => {
      setup.phone.bluetoothSend = neverAnswer;
      await expectError('OE-GDI', 'OE-DTO');
    });

    it('if the device lists no networks', async () => {
      setup.phone.bluetoothNetworks = neverAnswer;
      await expectError('OE-RSC', 'OE-DTO');
    });

    it('if the device can’t scan for networks', async () => {
      setup.phone.bluetoothNetworks = failWith('no scan');
      await expectError('OE-RSC', 'no scan');
    });

    it('if the device doesn’t accept its keys', async () => {
      const { bluetoothSend } = setup.phone;
      setup.phone.bluetoothSend = (endpoint, text) =>
        endpoint === 'pmr-data' ? neverAnswer() : bluetoothSend(endpoint, text);
      await expectError('OE-SDA', 'OE-DTO');
    });
  });
});

it('searches three times over Bluetooth and joins the device’s Wi-Fi six times, and as often after a retry', async () => {
  const search = vi.fn(async () => []);
  const join = vi.fn(failWith('can’t join'));
  setup.phone.bluetoothScan = search;
  setup.phone.wifiJoin = join;

  setup.start();
  await setup.reach('ERROR');
  expect(search).toHaveBeenCalledTimes(3);
  expect(join).toHaveBeenCalledTimes(6);

  setup.send({ type: 'RETRY' });
  await setup.reach('ERROR');
  expect(search).toHaveBeenCalledTimes(6);
  expect(join).toHaveBeenCalledTimes(12);
});

describe('a retry creates new keys, and continues', () => {
  async function expectRetry(firstActions: string[]) {
    await setup.reach('ERROR');
    const { aesKey } = setup.getContext();
    setup.log.length = 0;

    setup.send({ type: 'RETRY' });

    await setup.eventually(() => expect(setup.log.slice(0, firstActions.length)).toEqual(firstActions));
    await setup.eventually(() => expect(setup.getContext().aesKey).not.toBe(aesKey));
  }

  it('in the device’s Wi-Fi if the phone is still there', async () => {
    setup.device = {};
    setup.start();
    await setup.reach('ERROR');
    setup.phone.wifiName = async () => 'TOVRA-123456';
    await expectRetry(['bind', 'connect 10.42.42.10:2223']);
  });

  it('with joining the device’s Wi-Fi if the phone has returned to the home network', async () => {
    setup.device = {};
    setup.start();
    await expectRetry(['leave Bluetooth', 'release', 'join TOVRA-123456 <ACCESS_POINT_PWD>']);
  });

  it('with a new connection over Bluetooth', async () => {
    setup.turnBluetoothOn();
    setup.phone.bluetoothNetworks = failWith('connection lost');
    setup.start();
    await expectRetry(['leave Bluetooth', 'release', 'connect lamp']);
  });

  it('with a virtual device', async () => {
    setup.store.dispatch(appActions.setSkipAP(true));
    setup.store.dispatch(appActions.setVirtualDeviceIP('127.0.20.9'));
    setup.device = {};
    setup.start();
    await setup.reach('VIRTUAL_DEVICE');
    setup.send({ type: 'SUBMIT' });
    await expectRetry(['bind', 'connect 127.0.20.9:2223']);
  });
});

describe('after a device that can’t be set up', () => {
  const LAMP = 'TOVRA-lamp';
  /** Pet fountains need another app. */
  const FOUNTAIN = 'TOVRA-fountain';

  /** Lets the phone find these devices, the nearest one first. */
  function addDevices({ bluetooth = [], wifi = [] }: { bluetooth?: string[]; wifi?: string[] }) {
    setup.phone.bluetoothScan = async () => bluetooth.map((name) => ({ name, serviceUuid: name }));
    setup.phone.wifiScan = async () => wifi.map((SSID, index) => ({ SSID, level: -40 - index }));
    setup.onLog = (line) => {
      if (line.includes(LAMP)) setup.device = NEW_LAMP;
      if (line.includes(FOUNTAIN)) setup.device = { ...NEW_LAMP, product_id: '@tovra.drinu' };
    };
  }

  /** Checks to which device the phone connects from now on, and how. */
  async function expectNext(expected: string) {
    setup.log.length = 0;
    const isConnection = (line: string) => line.startsWith('connect') || line.startsWith('join');
    await setup.eventually(() => expect(setup.log.find(isConnection)).toMatch(expected));
  }

  it.each([
    [
      'another one with Bluetooth',
      { nearby: { bluetooth: [FOUNTAIN, LAMP] }, expected: 'connect TOVRA-lamp' },
    ],
    [
      'another one without Bluetooth',
      { nearby: { bluetooth: [FOUNTAIN], wifi: [FOUNTAIN, LAMP] }, expected: 'join TOVRA-lamp' },
    ],
    ['one that is farther away', { nearby: { wifi: [FOUNTAIN, LAMP] }, expected: 'join TOVRA-lamp' }],
    [
      'the same one if there is no other',
      { nearby: { bluetooth: [FOUNTAIN], wifi: [FOUNTAIN] }, expected: 'connect TOVRA-fountain' },
    ],
  ])('finds %s', async (_, { nearby, expected }) => {
    addDevices(nearby);
    setup.start();
    await setup.reach('UNSUPPORTED_DEVICE');

    setup.send({ type: 'NEXT' });

    await expectNext(expected);
  });

  it('finds another one if the first is out of reach', async () => {
    addDevices({ bluetooth: ['TOVRA-far', LAMP] });
    const { bluetoothConnect } = setup.phone;
    setup.phone.bluetoothConnect = failWith('out of reach');
    setup.start();
    await setup.reach('FACTORY_RESET');

    setup.phone.bluetoothConnect = bluetoothConnect;
    setup.send({ type: 'NEXT' });

    await expectNext('connect TOVRA-lamp');
  });

  it('finds another one if the first sends no data', async () => {
    addDevices({ bluetooth: ['TOVRA-mute', LAMP] });
    setup.phone.bluetoothSend = async () => '';
    setup.start();
    await setup.reach('ERROR');

    setup.send({ type: 'RETRY' });

    await expectNext('connect TOVRA-lamp');
  });
});
