import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { connectionActions } from '#/devices/connectionsSlice';
import { wifiActions } from '#/devices/wifiSlice';
import { useConnectionStore } from '../connections/connectionStore';
import { useDeviceStateStore } from '../connections/deviceStateStore';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

let home: PretendHome;
let lamp: PretendDevice;
async function startHome(isLampOnline = true): Promise<void> {
  home = new PretendHome();
  lamp = home.addDevice('lamp', { hardwareRevision: '3' });
  lamp.isOnline = isLampOnline;
  home.start();
  await pass(20_000);
}
beforeEach(() => startHome());
afterEach(() => home.stop());

/** Blocks the lamp's internet access at the router, or restores it. */
function setInternetAccess(isOnline: boolean): void {
  lamp.isOnline = isOnline;
  home.cloud.sendEvent('deviceState', { deviceId: lamp.id, state: { connected: isOnline } });
}

const shown = () => useDeviceStateStore.getState().deviceState[lamp.id]?.status;

it.each<[string, () => unknown]>([
  ['the cloud is down', () => Object.assign(home.cloud, { isUp: false })],
  [
    'the phone has no internet',
    () => home.store.dispatch(wifiActions.setNetState({ type: 'wifi', isInternetReachable: false })),
  ],
  ['the router keeps the lamp off the internet', () => setInternetAccess(false)],
  [
    'the router has kept the lamp off the internet since the cloud was down',
    async () => {
      home.cloud.isUp = false;
      await pass(5_000);
      setInternetAccess(false);
      home.cloud.isUp = true;
      home.cloud.sendEvent('connect');
      await pass(3_000);
    },
  ],
  [
    'the router keeps the lamp off the internet, after a logout and a login',
    async () => {
      setInternetAccess(false);
      useConnectionStore.getState().setAllConnections({});
      useDeviceStateStore.getState().resetAllState();
      home.cloud.sendEvent('connect'); // a logout reopens the channel
      home.announce(lamp);
      await pass(3_000);
    },
  ],
])('shows changes by another phone within seconds while %s', async (_, happen) => {
  await happen();
  for (const status of ['on', 'off', 'on']) {
    Object.assign(lamp.state, { status });
    await pass(3_000);
    expect(shown()).toBe(status);
  }
});

it('sends a slow device one poll at a time, and none while another device is being set up', async () => {
  home.cloud.isUp = false;
  const answer = vi.spyOn(lamp, 'answer');
  home.delay = () => 8_000;
  await pass(20_000);
  expect(answer).toHaveBeenCalledTimes(2);
  home.store.dispatch(connectionActions.setOnboardingMode('running'));
  await pass(10_000);
  answer.mockClear();
  await pass(30_000);
  expect(answer).not.toHaveBeenCalled();
});

it('polls a lamp that has never been connected to the cloud, and stops once it is', async () => {
  home.stop();
  await startHome(false);
  Object.assign(lamp.state, { status: 'on' });
  await pass(3_000);
  expect(shown()).toBe('on');

  setInternetAccess(true);
  await pass(15_000); // time for the lamp's address to be looked up once
  const answer = vi.spyOn(lamp, 'answer');
  home.cloud.requests.length = 0;
  await pass(60_000);
  expect(answer).not.toHaveBeenCalled();
  expect(home.cloud.requests).toEqual([]);
});
