/*
 * Runs a pretend home with one lamp on a simulated clock and checks when the app asks the lamp
 * itself for its state, and when it leaves that to the cloud. A test breaks the way from phone to
 * cloud or from lamp to cloud, changes the lamp without a message, lets a few seconds pass and
 * reads the device state store. The last two tests limit the asking: no second question before an
 * answer, none during a setup, none once the cloud hears the lamp.
 */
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
  // The app only asks devices to which it has a link at home, so the tests start once there has
  // been time to make one.
  await pass(20_000);
}
beforeEach(() => startHome());
afterEach(() => home.stop());

/** The router lets the lamp out to the cloud no longer, or again. */
function letOut(isOnline: boolean): void {
  lamp.isOnline = isOnline;
  home.cloud.tellApp('deviceState', { deviceId: lamp.id, state: { connected: isOnline } });
}

const shown = () => useDeviceStateStore.getState().deviceState[lamp.id]?.status;

it.each<[string, () => unknown]>([
  ['the cloud is away', () => Object.assign(home.cloud, { isUp: false })],
  [
    'the internet has just gone',
    () => home.store.dispatch(wifiActions.setNetState({ type: 'wifi', isInternetReachable: false })),
  ],
  ['the router keeps the lamp off the internet', () => letOut(false)],
  [
    'the router does that since the cloud was away',
    async () => {
      home.cloud.isUp = false;
      await pass(5_000);
      letOut(false);
      home.cloud.isUp = true;
      // This empties the set of devices about which the cloud has spoken. Otherwise the lamp would
      // count as known and the cloud would not be asked again whether it hears it.
      home.cloud.tellApp('connect');
      await pass(3_000);
    },
  ],
  [
    'the router does that, after a logout and a login',
    async () => {
      letOut(false);
      useConnectionStore.getState().setAllConnections({});
      // The report that the cloud doesn't hear the lamp is gone now, so the app has to learn it
      // again from the cloud before it asks the lamp.
      useDeviceStateStore.getState().resetAllState();
      home.cloud.tellApp('connect'); // with a logout the channel begins anew
      home.announce(lamp);
      await pass(3_000);
    },
  ],
])('shows within seconds what another phone has switched while %s', async (_, happen) => {
  await happen();
  // Several changes in a row prove that the asking goes on. A single question could pass with the
  // first value.
  for (const status of ['on', 'off', 'on']) {
    Object.assign(lamp.state, { status });
    await pass(3_000);
    expect(shown()).toBe(status);
  }
});

it('asks a slow device one question at a time, and none while another one is set up', async () => {
  home.cloud.isUp = false;
  const answer = vi.spyOn(lamp, 'answer');
  home.delay = () => 8_000;
  await pass(20_000);
  // At 8 seconds per answer, two questions take 16 of the 20 seconds and a third would end after
  // 24. Without the wait for an answer, each check would add a question.
  expect(answer).toHaveBeenCalledTimes(2);
  home.store.dispatch(connectionActions.setOnboardingMode('running'));
  // A question that is already on its way may take 8 more seconds, so it has to end before the
  // count is cleared.
  await pass(10_000);
  answer.mockClear();
  await pass(30_000);
  expect(answer).not.toHaveBeenCalled();
});

it('shows it also if the cloud has never heard the lamp, and asks nobody once it does', async () => {
  // The home from beforeEach is stopped here because startHome replaces the variable, and
  // afterEach then reaches the new home only.
  home.stop();
  await startHome(false);
  Object.assign(lamp.state, { status: 'on' });
  await pass(3_000);
  expect(shown()).toBe('on');

  letOut(true);
  await pass(15_000); // it says once where the lamp is
  const answer = vi.spyOn(lamp, 'answer');
  home.cloud.questions.length = 0;
  await pass(60_000);
  expect(answer).not.toHaveBeenCalled();
  expect(home.cloud.questions).toEqual([]);
});
