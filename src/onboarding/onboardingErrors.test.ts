import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { envelope, PacketType } from '#/communication/framing/packet';
import { NEW_LAMP } from './testing/newLamp';
import { failWith, neverAnswer, openTestSetup, type TestSetup } from './testing/openTestSetup';

// To set up a new device, the phone connects to it over Bluetooth, or joins the Wi-Fi that the device opens for this.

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
