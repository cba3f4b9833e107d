import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { connectionActions } from '#/devices/connectionsSlice';
import { useConnectionStore } from '../connections/connectionStore';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import { PretendHome } from './testing/PretendHome';

const { getConnection } = useConnectionStore.getState();
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

let home: PretendHome;
beforeEach(() => {
  home = new PretendHome();
});
afterEach(() => home.stop());

const calls = () => home.actions.filter(repeatBroadcastSignal.match).map(({ payload }) => payload);

it('switches all devices to the cloud when the phone leaves the Wi-Fi, and back when it returns', async () => {
  const devices = [home.addDevice('lamp'), home.addDevice('strip', { hardwareRevision: '3' })];
  const routes = () => devices.map((device) => home.routeTo(device));
  home.start();
  await pass(20_000);
  expect(routes()).toEqual(['local connected', 'local connected']);
  home.cloud.requests.length = 0;
  home.move('cellular');
  await pass(1_999);
  expect(home.cloud.requests).toEqual([]);
  await pass(10);
  expect(routes()).toEqual(['cloud connected', 'cloud connected']);
  home.move('wifi', 'Home');
  await pass(12_000);
  expect(routes()).toEqual(['local connected', 'local connected']);
});

it.each([
  ['at home', 'Home', true, true],
  ['in another Wi-Fi', 'Café', false, false],
  ['in a Wi-Fi whose name it may not read', null, false, false],
  ['at home, with nobody logged in', 'Home', false, true],
])('searches only the home network for devices when the phone arrives %s', async (_, name, scans, called) => {
  home.addDevice('lamp', { hardwareRevision: '3' });
  home.move('cellular');
  home.start();
  await pass(20_000);
  if (called && !scans) home.store.dispatch(accountActions.setAccountToken(''));
  await pass(13_000);
  home.actions.length = 0;
  home.move('wifi', name);
  await pass(100);
  expect(home.isScanning).toBe(scans);
  await pass(1_899);
  expect(calls()).toEqual([]);
  await pass(10);
  expect(calls()).toEqual(called ? [{ repeat: 15, interval: 1_000 }] : []);
  await pass(3_100);
  expect(home.isScanning).toBe(false);
});

it('keeps scanning while a setup waits for its device', async () => {
  home.addDevice('lamp');
  home.start();
  await pass(10_000);
  home.store.dispatch(connectionActions.setOnboardingMode('listening'));
  await pass(60_000);
  expect(home.isScanning).toBe(true);
});

it('requests the state of every device when the user returns to the app', async () => {
  const lamp = home.addDevice('lamp');
  home.start();
  await pass(3_000);
  expect(getConnection(lamp.id)?.status).toBe('connected');
  lamp.receivedTypes.length = 0;
  document.dispatchEvent(new Event('visibilitychange'));
  await pass(0);
  expect(lamp.receivedTypes).toEqual(['request']);
});
