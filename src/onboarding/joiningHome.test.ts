import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ConnectionType } from '#/communication/connections/connection';
import { NEW_LAMP } from './testing/newLamp';
import { openTestSetup, type TestSetup } from './testing/openTestSetup';

let setup: TestSetup;
beforeEach(() => {
  setup = openTestSetup();
});
afterEach(() => setup.close());

const pass = (seconds: number) => vi.advanceTimersByTimeAsync(1000 * seconds);

describe('a device that has received the home network', () => {
  beforeEach(async () => {
    setup.start();
    await setup.reach('WAIT_FOR_DEVICE_CONNECTION');
  });

  it('has 45 seconds to connect at home, even if the cloud reports a connection', async () => {
    for (let second = 0; second < 44; second++) {
      setup.reportConnection(ConnectionType.cloud);
      await pass(1);
    }
    expect(setup.getStep()).toBe('WAIT_FOR_DEVICE_CONNECTION');

    await pass(1);
    expect(setup.getStep()).toBe('ERROR_DEVICE_CONNECTION');
    expect(setup.getContext().error?.errorCode).toBe('OE-WFD');
  });

  it('gets the same time after a retry', async () => {
    await setup.reach('ERROR_DEVICE_CONNECTION');
    setup.phone.wifiScan = async () => [{ SSID: 'TOVRA-other', level: -40 }];

    setup.send({ type: 'RETRY_DEVICE_CONNECTION' });
    await pass(40);

    expect(setup.getStep()).toBe('WAIT_FOR_DEVICE_CONNECTION');
  });

  it('is part of the home as soon as it has connected there', () => {
    setup.reportConnection();

    expect(setup.getStep()).toBe('FINISHED');
    expect(setup.store.getState().devices[NEW_LAMP.unit_id]).toMatchObject({
      onboardingComplete: true,
      ssid: 'Gäste',
    });
  });

  it('is still accepted if it connects too late', async () => {
    await setup.reach('ERROR_DEVICE_CONNECTION');
    setup.reportConnection();
    expect(setup.getStep()).toBe('FINISHED');
  });

  it('is forgotten if it waits for another password, and the user leaves', async () => {
    await setup.reach('ERROR_DEVICE_CONNECTION');
    setup.send({ type: 'RETRY_DEVICE_CONNECTION' });
    await setup.reach('WIFI_PROMPT');
    expect(setup.store.getState().devices).toHaveProperty(NEW_LAMP.unit_id);

    setup.leave();

    expect(setup.store.getState().devices).toEqual({});
  });
});

describe('the search for a device that doesn’t connect', () => {
  /** Status numbers of the phone's Bluetooth module. */
  const CREDENTIALS_ACCEPTED = 3;
  const JOINING_FAILED = 6;

  beforeEach(async () => {
    setup.turnBluetoothOn();
    setup.device = { ...NEW_LAMP, hw_version: '3' }; // lamps from this revision on are searched for
    setup.start();
    await setup.reach('WAIT_FOR_DEVICE_CONNECTION');
  });

  it('starts when the time is up if the device may just be slow', async () => {
    setup.phoneEvents.provisioning(CREDENTIALS_ACCEPTED);
    await setup.reach('ERROR_DEVICE_CONNECTION');
    expect(setup.log.filter((line) => line === 'search at home')).toHaveLength(1);
  });

  it('starts only after a retry if the device has reported that it couldn’t join', async () => {
    setup.phoneEvents.provisioning(JOINING_FAILED);
    await setup.reach('ERROR_DEVICE_CONNECTION');
    expect(setup.log).not.toContain('search at home');

    setup.phone.bluetoothScan = async () => [];
    setup.phone.wifiScan = async () => [];
    setup.send({ type: 'RETRY_DEVICE_CONNECTION' });
    await setup.reach('WAIT_FOR_DEVICE_CONNECTION');
    expect(setup.log).toContain('search at home');
  });
});

describe('after the phone has slept', () => {
  it('the device still has its full time to connect', async () => {
    setup.start();
    await setup.reach('WAIT_FOR_DEVICE_CONNECTION');
    await pass(40);
    setup.sleepPhone();

    await pass(44);
    expect(setup.getStep()).toBe('WAIT_FOR_DEVICE_CONNECTION');
    await pass(3);
    expect(setup.getStep()).toBe('ERROR_DEVICE_CONNECTION');
  });

  it('the device may still answer over Bluetooth', async () => {
    setup.turnBluetoothOn();
    let answer = (_text: string) => {};
    setup.phone.bluetoothSend = () =>
      new Promise((resolve) => {
        answer = resolve;
      });
    setup.start();
    await setup.reach('GET_DEVICE_IDENT');
    await pass(10);
    setup.sleepPhone();

    await pass(25);
    answer(JSON.stringify({ ident: NEW_LAMP }));

    await setup.reach('SEND_CUSTOM_DATA');
  });

  it('the phone still has time to return to the home network', async () => {
    setup.phone.wifiName = async () => 'TOVRA-123456';
    setup.start();
    await setup.reach('CHECK_NETWORK_STATE');
    await pass(20);
    setup.sleepPhone();

    await pass(5);
    setup.phone.wifiName = async () => 'Home';
    await pass(10);

    expect(setup.getStep()).toBe('WAIT_FOR_DEVICE_CONNECTION');
  });
});
