import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { envelope, PacketType } from '#/communication/framing/packet';
import { appActions } from '#/core/appSlice';
import { NEW_LAMP } from './testing/newLamp';
import { failWith, neverAnswer, openTestSetup, type TestSetup } from './testing/openTestSetup';

/*
 * What happens if a new device can't be set up. The phone connects to the device over Bluetooth, or joins the Wi-Fi that
 * the device opens for this. `setup.log` lists what the phone does and sends.
 */
vi.mock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => `<${key}>` }));

let setup: TestSetup;
beforeEach(() => {
  setup = openTestSetup();
});
afterEach(() => setup.close());

// The user sees this code. The reason is only for developers, and may be another code.
describe('the error code is', () => {
  const DEVICE_TIMEOUT = 'OE-DTO';
  const WRONG_MESSAGE_TYPE = 'OE-WMT';

  async function expectError(errorCode: string, { reason }: { reason: string }) {
    setup.start();
    await setup.untilStep('error');
    expect(setup.getContext().error).toEqual({ errorCode, message: expect.stringContaining(reason) });
    expect(setup.store.getState().devices).toEqual({});
  }

  it('OE-APC if no device is found', async () => {
    setup.phone.wifiScan = async () => [];
    await expectError('OE-APC', { reason: 'no devices found' });
  });

  it('OE-LOS if the phone can’t join the device’s Wi-Fi, because its location service is off', async () => {
    setup.phone.wifiJoin = failWith('locationServicesOff');
    await expectError('OE-LOS', { reason: 'locationServicesOff' });
  });

  it('OE-FWI if the phone stays in the home network', async () => {
    setup.phone.wifiBind = failWith('can’t bind');
    await expectError('OE-FWI', { reason: 'can’t bind' });
  });

  it('OE-CTC if the device refuses connections', async () => {
    setup.phone.tcpConnect = failWith('refused');
    await expectError('OE-CTC', { reason: 'refused' });
  });

  it('OE-GDI if the device doesn’t answer', async () => {
    setup.phone.tcpWrite = async () => {};
    await expectError('OE-GDI', { reason: DEVICE_TIMEOUT });
  });

  it('OE-GDI if the device answers with another type of message', async () => {
    setup.phone.tcpWrite = async (id) => setup.phoneEvents.tcpData(id, envelope('{}', PacketType.ENCRYPTED));
    await expectError('OE-GDI', { reason: WRONG_MESSAGE_TYPE });
  });

  it('OE-GDI if the device’s answer is incomplete', async () => {
    setup.device = { ...NEW_LAMP, fw_build: undefined };
    await expectError('OE-GDI', { reason: 'fw_build' });
  });

  describe('over Bluetooth', () => {
    beforeEach(() => setup.turnBluetoothOn());

    it('OE-BLE_ERR if the device has no proof of possession', async () => {
      setup.phone.bluetoothProof = failWith('no proof');
      await expectError('OE-BLE_ERR', { reason: 'no proof' });
    });

    it('OE-GDI if the device doesn’t answer', async () => {
      setup.phone.bluetoothSend = neverAnswer;
      await expectError('OE-GDI', { reason: DEVICE_TIMEOUT });
    });

    it('OE-RSC if the device lists no networks', async () => {
      setup.phone.bluetoothNetworks = neverAnswer;
      await expectError('OE-RSC', { reason: DEVICE_TIMEOUT });
    });

    it('OE-RSC if the device can’t scan for networks', async () => {
      setup.phone.bluetoothNetworks = failWith('no scan');
      await expectError('OE-RSC', { reason: 'no scan' });
    });

    it('OE-SDA if the device doesn’t accept its keys', async () => {
      const { bluetoothSend } = setup.phone;
      setup.phone.bluetoothSend = (endpoint, text) =>
        endpoint === 'pmr-data' /* the keys */ ? neverAnswer() : bluetoothSend(endpoint, text);
      await expectError('OE-SDA', { reason: DEVICE_TIMEOUT });
    });
  });
});

describe('before it reports an error', () => {
  it('the app searches three times over Bluetooth, and as often after a retry', async () => {
    setup.phone.bluetoothScan = vi.fn(async () => []);
    setup.phone.wifiJoin = failWith('can’t join');

    setup.start();
    await setup.untilStep('error');
    expect(setup.phone.bluetoothScan).toHaveBeenCalledTimes(3);

    setup.tapRetry();
    await setup.untilStep('error');
    expect(setup.phone.bluetoothScan).toHaveBeenCalledTimes(2 * 3);
  });

  it('the app tries six times to join the device’s Wi-Fi, and as often after a retry', async () => {
    setup.phone.wifiJoin = vi.fn(failWith('can’t join'));

    setup.start();
    await setup.untilStep('error');
    expect(setup.phone.wifiJoin).toHaveBeenCalledTimes(6);

    setup.tapRetry();
    await setup.untilStep('error');
    expect(setup.phone.wifiJoin).toHaveBeenCalledTimes(2 * 6);
  });
});

describe('a retry after an error creates new keys, and', () => {
  /** Makes the setup fail after the phone has connected to the device. */
  const breakAnswers = () => {
    setup.device = {};
  };

  async function expectRetryToStartWith(firstLines: string[]) {
    await setup.untilStep('error');
    const { aesKey: formerKey } = setup.getContext();
    setup.log.length = 0;

    setup.tapRetry();

    await setup.eventually(() => expect(setup.log.slice(0, firstLines.length)).toEqual(firstLines));
    await setup.eventually(() => expect(setup.getContext().aesKey).not.toBe(formerKey));
  }

  it('connects to the device at once if the phone is still in its Wi-Fi', async () => {
    breakAnswers();
    setup.start();
    await setup.untilStep('error');
    setup.phone.wifiName = async () => 'TOVRA-123456';

    await expectRetryToStartWith(['stay in this Wi-Fi', 'connect to 10.42.42.10:2223']);
  });

  it('joins the device’s Wi-Fi again if the phone has returned to the home network', async () => {
    breakAnswers();
    setup.start();

    await expectRetryToStartWith([
      'disconnect Bluetooth',
      'leave the Wi-Fi',
      'join TOVRA-123456 with password <ACCESS_POINT_PWD>',
    ]);
  });

  it('connects over Bluetooth again', async () => {
    setup.turnBluetoothOn();
    setup.phone.bluetoothNetworks = failWith('connection lost');
    setup.start();

    await expectRetryToStartWith([
      'disconnect Bluetooth',
      'leave the Wi-Fi',
      'connect to lamp over Bluetooth',
    ]);
  });

  // Admins can set up devices that only exist in software, and have an address in the home network.
  it('connects to a virtual device at once', async () => {
    setup.store.dispatch(appActions.setSkipAP(true));
    setup.store.dispatch(appActions.setVirtualDeviceIP('127.0.20.9'));
    breakAnswers();
    setup.start();
    await setup.untilStep('asking for a virtual device');
    setup.send({ type: 'SUBMIT' });

    await expectRetryToStartWith(['stay in this Wi-Fi', 'connect to 127.0.20.9:2223']);
  });
});

describe('after a device that can’t be set up', () => {
  const LAMP = 'TOVRA-lamp';
  const FOUNTAIN = 'TOVRA-fountain';

  beforeEach(() => {
    setup.otherDevices[FOUNTAIN] = { ...NEW_LAMP, product_id: '@tovra.drinu' }; // needs another app
  });

  /** Lets the phone find these devices, the nearest one first. */
  function placeDevices({ bluetooth = [], wifi = [] }: { bluetooth?: string[]; wifi?: string[] }) {
    setup.phone.bluetoothScan = async () => bluetooth.map((name) => ({ name, serviceUuid: name }));
    setup.phone.wifiScan = async () => wifi.map((SSID, index) => ({ SSID, level: -40 - index }));
  }

  /** Expects the phone to connect to this device next. */
  async function expectNext(connection: string) {
    setup.log.length = 0;
    const isConnection = (line: string) => line.startsWith('connect') || line.startsWith('join');
    await setup.eventually(() => expect(setup.log.find(isConnection)).toMatch(connection));
  }

  it.each([
    [
      'another one with Bluetooth',
      { nearby: { bluetooth: [FOUNTAIN, LAMP] }, next: 'connect to TOVRA-lamp over Bluetooth' },
    ],
    [
      'another one without Bluetooth',
      { nearby: { bluetooth: [FOUNTAIN], wifi: [FOUNTAIN, LAMP] }, next: 'join TOVRA-lamp' },
    ],
    ['one that is farther away', { nearby: { wifi: [FOUNTAIN, LAMP] }, next: 'join TOVRA-lamp' }],
    [
      'the same one if there is no other',
      {
        nearby: { bluetooth: [FOUNTAIN], wifi: [FOUNTAIN] },
        next: 'connect to TOVRA-fountain over Bluetooth',
      },
    ],
  ])('the app finds %s', async (_, { nearby, next }) => {
    placeDevices(nearby);
    setup.start();
    await setup.untilStep('unsupported device');

    setup.tapNext();

    await expectNext(next);
  });

  it('the app finds another one if the first is out of reach', async () => {
    placeDevices({ bluetooth: ['TOVRA-far', LAMP] });
    const { bluetoothConnect } = setup.phone;
    setup.phone.bluetoothConnect = failWith('out of reach');
    setup.start();
    await setup.untilStep('explaining a reset');

    setup.phone.bluetoothConnect = bluetoothConnect;
    setup.tapNext();

    await expectNext('connect to TOVRA-lamp over Bluetooth');
  });

  it('the app finds another one if the first sends no data', async () => {
    placeDevices({ bluetooth: ['TOVRA-mute', LAMP] });
    setup.phone.bluetoothSend = async () => '';
    setup.start();
    await setup.untilStep('error');

    setup.tapRetry();

    await expectNext('connect to TOVRA-lamp over Bluetooth');
  });
});
