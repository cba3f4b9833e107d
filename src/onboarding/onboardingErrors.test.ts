import { beforeEach, describe, expect, it } from 'vitest';
import { envelope, PacketType } from '#/communication/framing/packet';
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

describe('a setup over the device’s Wi-Fi fails with the right error if', () => {
  it('no device is found', async () => {
    setup.phone.wifiScan = async () => [];
    setup.start();
    await expectError({ code: 'OE-APC', reason: 'no devices found' });
  });

  it('the phone can’t join the device’s Wi-Fi because its location service is off', async () => {
    setup.phone.wifiJoin = failWith('locationServicesOff');
    setup.start();
    await expectError({ code: 'OE-LOS', reason: 'locationServicesOff' });
  });

  it('the phone stays in the home network', async () => {
    setup.phone.wifiBind = failWith('can’t bind');
    setup.start();
    await expectError({ code: 'OE-FWI', reason: 'can’t bind' });
  });

  it('the device refuses connections', async () => {
    setup.phone.tcpConnect = failWith('refused');
    setup.start();
    await expectError({ code: 'OE-CTC', reason: 'refused' });
  });

  it('the device doesn’t answer', async () => {
    setup.phone.tcpWrite = async () => {};
    setup.start();
    await expectError({ code: 'OE-GDI', reason: DEVICE_TIMEOUT });
  });

  it('the device answers with another type of message', async () => {
    setup.phone.tcpWrite = async (id) => setup.phoneEvents.tcpData(id, envelope('{}', PacketType.ENCRYPTED));
    setup.start();
    await expectError({ code: 'OE-GDI', reason: WRONG_MESSAGE_TYPE });
  });

  it('the device’s answer is incomplete', async () => {
    setup.device = { ...NEW_LAMP, fw_build: undefined };
    setup.start();
    await expectError({ code: 'OE-GDI', reason: 'fw_build' });
  });
});

describe('a setup over Bluetooth fails with the right error if', () => {
  beforeEach(() => setup.turnBluetoothOn());

  it('the device has no proof of possession', async () => {
    setup.phone.bluetoothProof = failWith('no proof');
    setup.start();
    await expectError({ code: 'OE-BLE_ERR', reason: 'no proof' });
  });

  it('the device doesn’t answer', async () => {
    setup.phone.bluetoothSend = neverAnswer;
    setup.start();
    await expectError({ code: 'OE-GDI', reason: DEVICE_TIMEOUT });
  });

  it('the device lists no networks', async () => {
    setup.phone.bluetoothNetworks = neverAnswer;
    setup.start();
    await expectError({ code: 'OE-RSC', reason: DEVICE_TIMEOUT });
  });

  it('the device can’t scan for networks', async () => {
    setup.phone.bluetoothNetworks = failWith('no scan');
    setup.start();
    await expectError({ code: 'OE-RSC', reason: 'no scan' });
  });

  it('the device doesn’t accept its keys', async () => {
    setup.start();
    await setup.untilStep('DISPLAY_DEVICE_INFO');
    setup.phone.bluetoothSend = neverAnswer;
    await setup.enterNetwork();
    await expectError({ code: 'OE-SDA', reason: DEVICE_TIMEOUT });
  });
});
