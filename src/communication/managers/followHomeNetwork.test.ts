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

it('leaves every link behind with the Wi-Fi and finds all devices again with it', async () => {
  const devices = [home.addDevice('lamp'), home.addDevice('strip', { hardwareRevision: '3' })];
  const routes = () => devices.map((device) => home.routeTo(device));
  home.start();
  await pass(20_000);
  expect(routes()).toEqual(['local connected', 'local connected']);
  home.cloud.questions.length = 0;
  home.move('cellular');
  await pass(1_999);
  expect(home.cloud.questions).toEqual([]);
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
])('looks for devices and calls them when the phone arrives %s', async (_, name, scans, called) => {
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

it('goes on looking while a set-up waits for its device', async () => {
  home.addDevice('lamp');
  home.start();
  await pass(10_000);
  home.store.dispatch(connectionActions.setOnboardingMode('listening'));
  await pass(60_000);
  expect(home.isScanning).toBe(true);
});

it('asks every device for its state when the user comes back', async () => {
  const lamp = home.addDevice('lamp');
  home.start();
  await pass(3_000);
  expect(getConnection(lamp.id)?.status).toBe('connected');
  lamp.heard.length = 0;
  document.dispatchEvent(new Event('visibilitychange'));
  await pass(0);
  expect(lamp.heard).toEqual(['request']);
});
