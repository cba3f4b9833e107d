import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { connectionActions } from '#/devices/connectionsSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { CloudClient } from '../clients/CloudClient';
import { DisconnectReason } from '../clients/disconnectReason';
import { homeSync } from '../cloud/sync/sharedLists';
import { cloudDeviceIdUpdateSignal } from '../cloud/sync/syncSignals';
import { useConnectionStore } from '../connections/connectionStore';
import { useDeviceStateStore } from '../connections/deviceStateStore';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

const { getConnection, setConnection } = useConnectionStore.getState();
const pass = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds);

let home: PretendHome;
let lamp: PretendDevice;
const check = (force = false) => home.managers.cloud.initCloudConnection(lamp.record, force);

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
});
afterEach(() => home.stop());

describe('a check through the cloud finds a device', () => {
  const client = expect.any(CloudClient);
  it.each([
    ['connected', () => {}, { status: 'connected', client }],
    ['away', () => home.setPower(lamp, false), { status: 'offline', client }],
    [
      'refused',
      () => Object.assign(home.cloud, { refusal: { what: '/state', status: 403 } }),
      { status: 'offline' },
    ],
    [
      'unreachable while the cloud is down',
      () => Object.assign(home.cloud, { isUp: false }),
      { status: 'unreachable' },
    ],
    [
      'silent',
      () => Object.assign(home.cloud, { refusal: { what: '/ping', status: 504 } }),
      { status: 'unreachable', client },
    ],
    [
      'gone, which only the answer to a ping shows',
      () => Object.assign(home.cloud, { refusal: { what: '/ping', status: 200 } }),
      { status: 'unreachable', client },
    ],
  ])('%s', async (_, happen, expected) => {
    happen();
    await check();
    expect(getConnection('lamp')).toEqual({ localDeviceId: 'lamp', type: 'cloud', ...expected });
  });
});

it.each([
  ['that is not set up', () => home.addDevice('new', { onboardingComplete: false }), true],
  ['that the cloud does not know', () => home.addDevice('new', { cloudDeviceId: undefined }), true],
])('sends no request about a device %s', async (_, add) => {
  await home.managers.cloud.initCloudConnection(add().record, true);
  expect(home.cloud.requests).toEqual([]);
});

it.each([
  ['nobody is logged in', () => home.store.dispatch(accountActions.setAccountToken(''))],
  [
    'the internet is down',
    () => Object.assign(home, { network: { ...home.network, isInternetReachable: false } }),
  ],
  ['a device is being set up', () => home.store.dispatch(connectionActions.setOnboardingMode('running'))],
])('sends no requests while %s', async (_, happen) => {
  happen();
  await home.managers.cloud.initiateCloudConnections();
  expect(home.cloud.requests).toEqual([]);
});

it('marks devices that the cloud can’t report on as unreachable, unless they are connecting at home', async () => {
  const unknown = home.addDevice('unknown', { cloudDeviceId: undefined });
  await home.managers.cloud.initiateCloudConnections();
  expect([unknown, lamp].map((device) => home.routeTo(device))).toEqual([
    'cloud unreachable',
    'cloud connected',
  ]);

  setConnection({ localDeviceId: 'lamp', type: 'local', status: 'connecting' });
  const late = home.addDevice('late');
  home.network = { ...home.network, isInternetReachable: false };
  await home.managers.cloud.initiateCloudConnections();
  expect([late, lamp].map((device) => home.routeTo(device))).toEqual([
    'cloud unreachable',
    'local connecting',
  ]);
});

it('checks only those devices again that could not be reached', async () => {
  const asksAbout = async (
    type: 'local' | 'cloud',
    status: 'connected' | 'offline' | 'unreachable' | 'connecting',
  ) => {
    setConnection({ localDeviceId: 'lamp', type, status });
    home.cloud.requests.length = 0;
    await home.managers.cloud.initiateCloudConnections();
    await pass();
    return home.cloud.requests.length > 0;
  };
  expect(await asksAbout('local', 'offline')).toBe(true);
  expect(await asksAbout('local', 'unreachable')).toBe(true);
  expect(await asksAbout('cloud', 'unreachable')).toBe(true);
  expect(await asksAbout('cloud', 'offline')).toBe(false);
  expect(await asksAbout('cloud', 'connected')).toBe(false);
  expect(await asksAbout('local', 'connected')).toBe(false);
  expect(await asksAbout('local', 'connecting')).toBe(false);
});

it('ignores an answer that is older than the connection', async () => {
  lamp.isOn = false;
  home.delay = () => 1_000;
  const early = check();
  await pass(1);
  lamp.isOn = true;
  home.delay = () => 100;
  await Promise.all([check(), pass(500)]);
  const connection = getConnection('lamp');
  expect(connection?.status).toBe('connected');
  await Promise.all([early, pass(5_000)]);
  expect(getConnection('lamp')).toBe(connection);
});

it('does not let a late answer replace a newer one', async () => {
  home.delay = () => 1_000;
  const early = check();
  await pass(3_500); // the device has answered the ping, but the cloud hasn't passed that on yet
  lamp.isOn = false;
  home.delay = () => 100;
  await Promise.all([check(), pass(200)]);
  expect(home.routeTo(lamp)).toBe('cloud offline');
  await Promise.all([early, pass(5_000)]);
  expect(home.routeTo(lamp)).toBe('cloud offline');
});

it.each([true, false])(
  'checks again if the device was switched on or off during the request (now on: %s)',
  async (isOn) => {
    home.start();
    lamp.isFrozen = true; // only the cloud reaches it
    lamp.isOn = !isOn;
    home.delay = () => 1_000;
    const checked = check();
    await pass(isOn ? 1_500 : 3_500);
    home.setPower(lamp, isOn);
    await Promise.all([checked, pass(10_000)]);
    expect(home.routeTo(lamp)).toBe(isOn ? 'cloud connected' : 'cloud offline');
  },
);

it.each([
  ['come online', true, 'cloud connected'],
  ['gone offline', false, 'cloud offline'],
])('detects later that a device has %s while the live channel was down', async (_, isOn, route) => {
  home.start();
  lamp.isFrozen = true; // only the cloud reaches it
  home.setPower(lamp, !isOn);
  await pass(8_000);
  const before = home.routeTo(lamp);
  expect(before).not.toBe(route);
  home.cloud.isUp = false;
  home.setPower(lamp, isOn);
  await pass(20_000);
  expect(home.routeTo(lamp)).toBe(before);
  home.cloud.isUp = true;
  home.cloud.sendEvent('connect');
  await pass(7_000);
  expect(home.routeTo(lamp)).toBe(route);
});

it('calls a lamp that returned while the live channel was down, and connects it at home', async () => {
  lamp.isFrozen = true;
  await check();
  home.start();
  await pass(25_000); // the calls after the start are over
  lamp.isFrozen = false;
  vi.spyOn(home, 'callPhones').mockReturnValue(); // the lamp is connected to another phone, so it doesn't look for one
  await pass(25_000);
  expect(home.routeTo(lamp)).toBe('cloud connected');
  home.cloud.sendEvent('connect');
  await pass(3_000);
  expect(home.routeTo(lamp)).toBe('local connected');
});

it('checks again after the phone has changed its network, and drops a link that fails', async () => {
  await check();
  await pass();
  const client = getConnection('lamp')?.client;
  home.cloud.requests.length = 0;
  client?.disconnect({ disconnectReason: DisconnectReason.WIFI_SWITCH });
  await pass(1_999);
  expect(getConnection('lamp')?.client).toBe(client);
  expect(home.cloud.requests).toEqual([]);
  await pass(1);
  expect(home.cloud.requests[0]).toBe('GET /device/cloud-lamp/state');
  getConnection('lamp')?.client?.disconnect();
  expect(getConnection('lamp')).toEqual({ localDeviceId: 'lamp', type: 'cloud', status: 'unreachable' });
});

it('registers connected devices that the cloud does not know, and tries again when the channel reopens', async () => {
  const { cloud } = home.managers;
  const stranger = home.addDevice('stranger', { cloudDeviceId: undefined });
  home.start();
  await pass(3_000);
  const idOf = () => home.store.getState().devices[stranger.id]?.cloudDeviceId;
  home.cloud.refusal = { what: '/device', status: 500 };
  await cloud.enableCloudConnectionOnAllDevices();
  await pass();
  expect(idOf()).toBeUndefined();
  home.cloud.refusal = undefined;
  home.cloud.requests.length = 0;
  home.cloud.sendEvent('connect');
  await pass();
  expect(idOf()).toBe('new-stranger');
  expect(home.cloud.requests.filter((request) => request === 'POST /device')).toHaveLength(1);
  expect(home.actions.filter(cloudDeviceIdUpdateSignal.match).map(({ payload }) => payload)).toEqual([
    { localDeviceId: 'stranger', cloudDeviceId: 'new-stranger' },
  ]);
});

it('does not register a device with its old key after another phone has set it up again', async () => {
  const { record } = home.addDevice('stranger', { cloudDeviceId: undefined });
  home.start();
  await pass(3_000);
  home.cloud.requests.length = 0;
  vi.spyOn(homeSync, 'untilRead').mockImplementationOnce(async () => {
    const setUpAgain = { ...record, accessToken: 'new', cloudDeviceId: 'known' };
    home.store.dispatch(deviceActions.updateDeviceWithoutSync(setUpAgain));
  });
  home.cloud.sendEvent('connect');
  await pass();
  expect(home.cloud.requests).not.toContain('POST /device');
});

it('shows the state that the cloud reports', async () => {
  home.setPower(lamp, false);
  await check();
  expect(useDeviceStateStore.getState().deviceState.lamp).toEqual({ connected: false });
});

it('does not undo on screen what the user has pressed during a request to the cloud', async () => {
  lamp.state = { status: 'off', brightness: 40 };
  home.delay = () => 1_000;
  const checked = check();
  await pass(2_500); // the cloud has returned the state and is still pinging the lamp
  useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });
  await Promise.all([checked, pass(2_000)]);
  expect(useDeviceStateStore.getState().deviceState.lamp).toEqual({
    connected: true,
    status: 'on',
    brightness: 40,
  });
});
