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

describe('a setup over the device’s Wi-Fi fails with', () => {
  it.each<[string, Failure]>([
    [
      'OE-APC if no device is found',
      { phone: { wifiScan: async () => [] }, code: 'OE-APC', reason: 'no devices found' },
    ],
    [
      'OE-LOS if the phone can’t join the device’s Wi-Fi because its location service is off',
      { phone: { wifiJoin: failWith('locationServicesOff') }, code: 'OE-LOS', reason: 'locationServicesOff' },
    ],
    [
      'OE-FWI if the phone stays in the home network',
      { phone: { wifiBind: failWith('can’t bind') }, code: 'OE-FWI', reason: 'can’t bind' },
    ],
    [
      'OE-CTC if the device refuses connections',
      { phone: { tcpConnect: failWith('refused') }, code: 'OE-CTC', reason: 'refused' },
    ],
    [
      'OE-GDI if the device doesn’t answer',
      { phone: { tcpWrite: async () => {} }, code: 'OE-GDI', reason: DEVICE_TIMEOUT },
    ],
    [
      'OE-GDI if the device answers with another type of message',
      { phone: { tcpWrite: answerWithOtherType }, code: 'OE-GDI', reason: WRONG_MESSAGE_TYPE },
    ],
  ])('%s', async (_, { phone, code, reason }) => {
    Object.assign(setup.phone, phone);
    setup.start();
    await expectError({ code, reason });
  });

  it('OE-GDI if the device’s answer is incomplete', async () => {
    setup.device = { ...NEW_LAMP, fw_build: undefined };
    setup.start();
    await expectError({ code: 'OE-GDI', reason: 'fw_build' });
  });
});

describe('a setup over Bluetooth fails with', () => {
  beforeEach(() => setup.turnBluetoothOn());

  it.each<[string, Failure]>([
    [
      'OE-BLE_ERR if the device has no proof of possession',
      { phone: { bluetoothProof: failWith('no proof') }, code: 'OE-BLE_ERR', reason: 'no proof' },
    ],
    [
      'OE-GDI if the device doesn’t answer',
      { phone: { bluetoothSend: neverAnswer }, code: 'OE-GDI', reason: DEVICE_TIMEOUT },
    ],
    [
      'OE-RSC if the device lists no networks',
      { phone: { bluetoothNetworks: neverAnswer }, code: 'OE-RSC', reason: DEVICE_TIMEOUT },
    ],
    [
      'OE-RSC if the device can’t scan for networks',
      { phone: { bluetoothNetworks: failWith('no scan') }, code: 'OE-RSC', reason: 'no scan' },
    ],
  ])('%s', async (_, { phone, code, reason }) => {
    Object.assign(setup.phone, phone);
    setup.start();
    await expectError({ code, reason });
  });

  it('OE-SDA if the device doesn’t accept its keys', async () => {
    setup.start();
    await setup.untilStep('DISPLAY_DEVICE_INFO');
    setup.phone.bluetoothSend = neverAnswer;
    await setup.enterNetwork();
    await expectError({ code: 'OE-SDA', reason: DEVICE_TIMEOUT });
  });
});
