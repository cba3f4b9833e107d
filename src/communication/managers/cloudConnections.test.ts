import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { connectionActions } from '#/devices/connectionsSlice';
import { CloudClient } from '../clients/CloudClient';
import { DisconnectReason } from '../clients/disconnectReason';
import type { Connection } from '../connections/connection';
import { useConnectionStore } from '../connections/connectionStore';
import { useDeviceStateStore } from '../connections/deviceStateStore';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

const { setConnection } = useConnectionStore.getState();

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.stop());

const checkLamp = () => home.managers.cloud.initCloudConnection(lamp.record);
const checkAllDevices = () => home.managers.cloud.initiateCloudConnections();

describe('a check through the cloud finds that a lamp is', () => {
  const inCloud = { localDeviceId: 'lamp', type: 'cloud' };
  const client = expect.any(CloudClient);

  it('connected if it answers', async () => {
    await checkLamp();
    expect(home.connectionTo(lamp)).toEqual({ ...inCloud, status: 'connected', client });
  });

  it('offline if it has no power', async () => {
    home.setPower(lamp, false);
    await checkLamp();
    expect(home.connectionTo(lamp)).toEqual({ ...inCloud, status: 'offline', client });
  });

  it('offline if the cloud refuses access to it', async () => {
    home.cloud.refuse('/state', 403);
    await checkLamp();
    expect(home.connectionTo(lamp)).toEqual({ ...inCloud, status: 'offline' });
  });

  it('unreachable if the cloud is down', async () => {
    home.cloud.isUp = false;
    await checkLamp();
    expect(home.connectionTo(lamp)).toEqual({ ...inCloud, status: 'unreachable' });
  });

  it.each([
    ['it does not answer a ping', 504],
    ['the answer to a ping is not a pong', 200],
  ])('unreachable if %s', async (_, statusOfPing) => {
    home.cloud.refuse('/ping', statusOfPing);
    await checkLamp();
    expect(home.connectionTo(lamp)).toEqual({ ...inCloud, status: 'unreachable', client });
  });
});

describe('the app sends the cloud no request', () => {
  it('about a device that is not set up', async () => {
    const newLamp = home.addDevice('new-lamp', { onboardingComplete: false });
    await home.managers.cloud.initCloudConnection(newLamp.record, true);

    expect(home.cloud.requests).toEqual([]);
  });

  it('about a device that it does not know', async () => {
    const unregistered = home.addDevice('unregistered', { cloudDeviceId: undefined });
    await home.managers.cloud.initCloudConnection(unregistered.record, true);

    expect(home.cloud.requests).toEqual([]);
  });

  it('while nobody is logged in', async () => {
    home.store.dispatch(accountActions.setAccountToken(''));
    await checkAllDevices();

    expect(home.cloud.requests).toEqual([]);
  });

  it('while the internet is down', async () => {
    home.network = { ...home.network, isInternetReachable: false };
    await checkAllDevices();

    expect(home.requestedUrls).toEqual([]);
  });

  it('while a device is being set up', async () => {
    home.store.dispatch(connectionActions.setOnboardingMode('running'));
    await checkAllDevices();

    expect(home.cloud.requests).toEqual([]);
  });
});

describe('a device is marked as unreachable', () => {
  it('if the cloud does not know it', async () => {
    const unregistered = home.addDevice('unregistered', { cloudDeviceId: undefined });
    await checkAllDevices();

    expect(home.routeTo(unregistered)).toBe('cloud unreachable');
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('if the internet is down, unless it is connecting at home', async () => {
    const connectingLamp = home.addDevice('connecting-lamp');
    setConnection({ localDeviceId: connectingLamp.id, type: 'local', status: 'connecting' });
    home.network = { ...home.network, isInternetReachable: false };
    await checkAllDevices();

    expect(home.routeTo(lamp)).toBe('cloud unreachable');
    expect(home.routeTo(connectingLamp)).toBe('local connecting');
  });
});

it.each<{ type: Connection['type']; status: Connection['status']; isChecked: boolean }>([
  { type: 'local', status: 'offline', isChecked: true },
  { type: 'local', status: 'unreachable', isChecked: true },
  { type: 'cloud', status: 'unreachable', isChecked: true },
  { type: 'cloud', status: 'offline', isChecked: false },
  { type: 'cloud', status: 'connected', isChecked: false },
  { type: 'local', status: 'connected', isChecked: false },
  { type: 'local', status: 'connecting', isChecked: false },
])('checks only devices that could not be reached: %j', async ({ type, status, isChecked }) => {
  setConnection({ localDeviceId: lamp.id, type, status });
  await checkAllDevices();

  expect(home.cloud.requests.length > 0).toBe(isChecked);
});

describe('an answer that takes long', () => {
  /** Waits for a check while the clock runs. */
  const finish = (check: Promise<void>, milliseconds: number) =>
    Promise.all([check, vi.advanceTimersByTimeAsync(milliseconds)]);

  it('does not replace a newer answer that the lamp is connected', async () => {
    lamp.isOn = false;
    home.delay = () => 1_000;
    const slowCheck = checkLamp();
    await vi.advanceTimersByTimeAsync(1);
    lamp.isOn = true;
    home.delay = () => 100;
    await finish(checkLamp(), 500);
    const connection = home.connectionTo(lamp);
    expect(connection?.status).toBe('connected');

    await finish(slowCheck, 5_000);

    expect(home.connectionTo(lamp)).toBe(connection);
  });

  it('does not replace a newer answer that the lamp is offline', async () => {
    home.delay = () => 1_000;
    const slowCheck = checkLamp();
    await vi.advanceTimersByTimeAsync(3_500); // the lamp has answered a ping, but the cloud hasn't passed that on yet
    lamp.isOn = false;
    home.delay = () => 100;
    await finish(checkLamp(), 200);
    expect(home.routeTo(lamp)).toBe('cloud offline');

    await finish(slowCheck, 5_000);

    expect(home.routeTo(lamp)).toBe('cloud offline');
  });

  it('is requested again if the lamp has been switched on in the meantime', async () => {
    home.start();
    lamp.isFrozen = true; // only the cloud reaches it
    lamp.isOn = false;
    home.delay = () => 1_000;
    const check = checkLamp();

    await vi.advanceTimersByTimeAsync(1_500); // the cloud has read the state
    home.setPower(lamp, true);
    await finish(check, 10_000);

    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('is requested again if the lamp has been switched off in the meantime', async () => {
    home.start();
    lamp.isFrozen = true; // only the cloud reaches it
    home.delay = () => 1_000;
    const check = checkLamp();

    await vi.advanceTimersByTimeAsync(3_500); // the lamp has answered a ping
    home.setPower(lamp, false);
    await finish(check, 10_000);

    expect(home.routeTo(lamp)).toBe('cloud offline');
  });

  it('does not undo on screen what the user has pressed in the meantime', async () => {
    lamp.state = { status: 'off', brightness: 40 };
    home.delay = () => 1_000;
    const check = checkLamp();

    await vi.advanceTimersByTimeAsync(2_500); // the cloud has returned the state and is still pinging the lamp
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: lamp.id, state: { status: 'on' } });
    await finish(check, 2_000);

    expect(home.shownState(lamp)).toEqual({ connected: true, status: 'on', brightness: 40 });
  });
});

it('shows the state that the cloud reports', async () => {
  home.setPower(lamp, false);
  await checkLamp();

  expect(home.shownState(lamp)).toEqual({ connected: false });
});

describe('a connection through the cloud', () => {
  beforeEach(async () => {
    await checkLamp();
    await vi.advanceTimersByTimeAsync(0);
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('is kept when the phone changes its network, and checked after two seconds', async () => {
    const client = home.connectionTo(lamp)?.client;
    home.cloud.requests.length = 0;
    client?.disconnect({ disconnectReason: DisconnectReason.WIFI_SWITCH });

    await vi.advanceTimersByTimeAsync(1_999);
    expect(home.connectionTo(lamp)?.client).toBe(client);
    expect(home.cloud.requests).toEqual([]);

    await vi.advanceTimersByTimeAsync(1);
    expect(home.cloud.requests[0]).toBe('GET /device/cloud-lamp/state');
  });

  it('is given up if it fails', () => {
    home.connectionTo(lamp)?.client?.disconnect();

    expect(home.connectionTo(lamp)).toEqual({ localDeviceId: 'lamp', type: 'cloud', status: 'unreachable' });
  });
});

describe('after the live channel was down, the app', () => {
  const reopenChannel = () => {
    home.cloud.isUp = true;
    home.cloud.sendEvent('connect');
  };

  it.each([
    { change: 'come online', isOn: true, before: 'cloud offline', after: 'cloud connected' },
    { change: 'gone offline', isOn: false, before: 'cloud connected', after: 'cloud offline' },
  ])('detects that a lamp has $change', async ({ isOn, before, after }) => {
    home.start();
    lamp.isFrozen = true; // only the cloud reaches it
    home.setPower(lamp, !isOn);
    await vi.advanceTimersByTimeAsync(8_000);
    home.cloud.isUp = false;
    home.setPower(lamp, isOn);
    await vi.advanceTimersByTimeAsync(20_000);
    expect(home.routeTo(lamp)).toBe(before);

    reopenChannel();
    await vi.advanceTimersByTimeAsync(7_000);

    expect(home.routeTo(lamp)).toBe(after);
  });

  it('calls a lamp that has come back to the home network, and connects it there', async () => {
    lamp.isFrozen = true;
    await checkLamp();
    home.start();
    await vi.advanceTimersByTimeAsync(25_000); // the calls after the start are over
    lamp.isFrozen = false;
    lamp.isLookingForPhone = false; // because it is connected to another phone
    await vi.advanceTimersByTimeAsync(25_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');

    reopenChannel();
    await vi.advanceTimersByTimeAsync(3_000);

    expect(home.routeTo(lamp)).toBe('local connected');
  });
});
