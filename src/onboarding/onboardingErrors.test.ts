import { beforeEach, describe, expect, it } from 'vitest';
import { envelope, PacketType } from '#/communication/framing/packet';
import type { PhoneCalls } from '../../phone/calls';
import { NEW_LAMP } from './testing/newLamp';
import { failWith, openPretendSetup } from './testing/openPretendSetup';

// To set up a new device, the phone connects to it over Bluetooth, or joins the Wi-Fi that the device opens for this.

let setup: ReturnType<typeof openPretendSetup>;
beforeEach(() => {
  setup = openPretendSetup();
});

const DEVICE_TIMEOUT = 'OE-DTO';
const WRONG_MESSAGE_TYPE = 'OE-WMT';

/** The user sees the code. The reason is for developers, and may be another code. */
async function expectError({ code, reason }: { code: string; reason: string }) {
  await setup.untilStep('ERROR');
  expect(setup.getContext().error).toEqual({ errorCode: code, message: expect.stringContaining(reason) });
  expect(setup.store.getState().devices).toEqual({}); // the home doesn't contain a half set up device
}

const neverAnswer = () => new Promise<never>(() => {});

interface Failure {
  /** The phone's functions that fail. */
  phone: Partial<PhoneCalls>;
  code: string;
  reason: string;
}

describe('a setup over the device’s Wi-Fi fails with the right error if', () => {
  const answerWithWrongType: PhoneCalls['tcpWrite'] = async (id) =>
    setup.phoneEvents.tcpData(id, envelope('{}', PacketType.ENCRYPTED));

  it.each<[string, Failure]>([
    [
      'no device is found',
      { phone: { wifiScan: async () => [] }, code: 'OE-APC', reason: 'no devices found' },
    ],
    [
      'the phone’s location service is off',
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
      { phone: { tcpWrite: answerWithWrongType }, code: 'OE-GDI', reason: WRONG_MESSAGE_TYPE },
    ],
  ])('%s', async (_, { phone, ...error }) => {
    Object.assign(setup.phone, phone);
    setup.start();
    await expectError(error);
  });

  it('the device’s answer is incomplete', async () => {
    setup.identify = () => ({ ...NEW_LAMP, fw_build: undefined });
    setup.start();
    await expectError({ code: 'OE-GDI', reason: 'fw_build' });
  });
});

describe('a setup over Bluetooth fails with the right error if', () => {
  beforeEach(() => setup.turnBluetoothOn());

  it.each<[string, Failure]>([
    [
      'the device has no proof of possession',
      { phone: { bluetoothProof: failWith('no proof') }, code: 'OE-BLE_ERR', reason: 'no proof' },
    ],
    [
      'the device doesn’t answer',
      { phone: { bluetoothSend: neverAnswer }, code: 'OE-GDI', reason: DEVICE_TIMEOUT },
    ],
    [
      'the device lists no networks',
      { phone: { bluetoothNetworks: neverAnswer }, code: 'OE-RSC', reason: DEVICE_TIMEOUT },
    ],
    [
      'the device can’t scan for networks',
      { phone: { bluetoothNetworks: failWith('no scan') }, code: 'OE-RSC', reason: 'no scan' },
    ],
  ])('%s', async (_, { phone, ...error }) => {
    Object.assign(setup.phone, phone);
    setup.start();
    await expectError(error);
  });

  it('the device doesn’t accept its keys', async () => {
    setup.start();
    await setup.untilStep('DISPLAY_DEVICE_INFO');
    setup.phone.bluetoothSend = neverAnswer;
    await setup.enterNetwork();
    await expectError({ code: 'OE-SDA', reason: DEVICE_TIMEOUT });
  });
});
