/*
 * Makes single phone or device calls fail in a pretended setup and checks how the setup ends. A
 * case replaces calls before start, lets the state machine run into ERROR, and compares the error
 * in the context with the expected code and reason. The first group goes over the device's Wi-Fi,
 * the second turns Bluetooth on first.
 */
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

/**
 * These two codes are expected inside the message only. A device that stays silent while it is
 * identified gives the user OE-GDI, with OE-DTO as the reason.
 */
const DEVICE_TIMEOUT = 'OE-DTO';
const WRONG_MESSAGE_TYPE = 'OE-WMT';

/** The user sees the code. The reason is for developers, and may be another code. */
async function expectError({ code, reason }: { code: string; reason: string }) {
  // The context holds an error even while a step is being retried, so the check has to wait for
  // the final state.
  await setup.untilStep('ERROR');
  expect(setup.getContext().error).toEqual({ errorCode: code, message: expect.stringContaining(reason) });
  expect(setup.store.getState().devices).toEqual({}); // the home doesn't contain a half set up device
}

/**
 * The promise never settles, so only the setup's own time limit can end the step.
 */
const neverAnswer = () => new Promise<never>(() => {});

describe('a setup over the device’s Wi-Fi fails with', () => {
  // Reads setup when it is called, because the table below is built before beforeEach has assigned
  // it.
  const answerWithWrongType: PhoneCalls['tcpWrite'] = async (id) =>
    setup.phoneEvents.tcpData(id, envelope('{}', PacketType.ENCRYPTED));

  it.each([
    ['OE-APC', 'no device is found', { phone: { wifiScan: async () => [] }, reason: 'no devices found' }],
    [
      'OE-LOS',
      'the phone’s location service is off',
      { phone: { wifiJoin: failWith('locationServicesOff') }, reason: 'locationServicesOff' },
    ],
    [
      'OE-FWI',
      'the phone stays in the home network',
      { phone: { wifiBind: failWith('not bound') }, reason: 'not bound' },
    ],
    [
      'OE-CTC',
      'the device refuses connections',
      { phone: { tcpConnect: failWith('refused') }, reason: 'refused' },
    ],
    ['OE-GDI', 'the device doesn’t answer', { phone: { tcpWrite: async () => {} }, reason: DEVICE_TIMEOUT }],
    [
      'OE-GDI',
      'the device answers with another type of message',
      { phone: { tcpWrite: answerWithWrongType }, reason: WRONG_MESSAGE_TYPE },
    ],
  ])('%s if %s', async (code, _, { phone, reason }) => {
    Object.assign(setup.phone, phone);
    setup.start();
    await expectError({ code, reason });
  });

  it('OE-GDI if the device’s answer is incomplete', async () => {
    setup.identify = () => ({ ...NEW_LAMP, fw_build: undefined });
    setup.start();
    await expectError({ code: 'OE-GDI', reason: 'fw_build' });
  });
});

describe('a setup over Bluetooth fails with', () => {
  beforeEach(() => setup.turnBluetoothOn());

  it.each([
    [
      'OE-BLE_ERR',
      'the device has no proof of possession',
      { phone: { bluetoothProof: failWith('no proof') }, reason: 'no proof' },
    ],
    [
      'OE-GDI',
      'the device doesn’t answer',
      { phone: { bluetoothSend: neverAnswer }, reason: DEVICE_TIMEOUT },
    ],
    [
      'OE-RSC',
      'the device lists no networks',
      { phone: { bluetoothNetworks: neverAnswer }, reason: DEVICE_TIMEOUT },
    ],
    [
      'OE-RSC',
      'the device can’t scan for networks',
      { phone: { bluetoothNetworks: failWith('no scan') }, reason: 'no scan' },
    ],
  ])('%s if %s', async (code, _, { phone, reason }) => {
    Object.assign(setup.phone, phone);
    setup.start();
    await expectError({ code, reason });
  });

  it('OE-SDA if the device doesn’t accept its keys', async () => {
    setup.start();
    await setup.untilStep('DISPLAY_DEVICE_INFO');
    // Replaced only now, because identifying the device needs bluetoothSend too. A silent device
    // from the start would end in OE-GDI instead.
    setup.phone.bluetoothSend = neverAnswer;
    await setup.enterNetwork();
    await expectError({ code: 'OE-SDA', reason: DEVICE_TIMEOUT });
  });
});
