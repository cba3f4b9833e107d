import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';
import { startRelay } from './testing/startRelay';

/*
 * Anyone on the Wi-Fi can relay the messages between a lamp and the app, and then withhold the user's commands. The app
 * can't recognise the relay, but it notices that the lamp answers from two addresses.
 */

let home: TestHome;
let app: AppAtHome;
let lamp: SimulatedDevice;
/** An address that no device uses. */
let relayAddress: string;

beforeAll(async () => {
  home = await startTestHome();
  app = await startAppAtHome(home, { times: { linkCheck: 600_000, relaySuspicion: 2000 } });
  lamp = home.device('Kitchen lamp');
  relayAddress = lamp.address.replace(/\d+$/, '66');
});
beforeEach(async () => {
  // After an attack, the app uses the cloud for `relaySuspicion`.
  await vi.waitFor(() =>
    expect(app.connectionOf(lamp.deviceId)).toMatchObject({
      type: 'local',
      status: 'connected',
      ipAddress: lamp.address,
    }),
  );
  lamp.change({ brightness: { percentage: 100 } });
});
afterEach(() => home.cloud.faults.clear());
afterAll(async () => {
  await app.close();
  await home.close();
});

async function expectCommandsToArrive(): Promise<void> {
  await app.send(lamp, { brightness: { percentage: 30 } });
  await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 30 }));
}

it('the app uses the cloud if a relay connects while the lamp is connected', async () => {
  await startRelay(app, { address: relayAddress, lamp });

  await app.untilRoute(lamp, 'cloud');
  await expectCommandsToArrive();
});

it('the app uses the cloud if a relay connects before the lamp does', async () => {
  app.store.dispatch(appActions.setCloudOnly(true));
  app.connectionOf(lamp.deviceId)?.client?.disconnect();
  await startRelay(app, { address: relayAddress, lamp });
  app.store.dispatch(appActions.setCloudOnly(false));

  await app.untilRoute(lamp, 'cloud');
  await expectCommandsToArrive();
});

it('the app rejects a second relay that completes its connection when the first has been noticed', async () => {
  const secondAddress = relayAddress.replace(/\d+$/, '65');
  const firstIsNoticed = app.untilRoute(lamp, 'cloud');
  const second = await startRelay(app, { address: secondAddress, lamp, proofDelay: firstIsNoticed });
  await startRelay(app, { address: relayAddress, lamp });
  await firstIsNoticed;

  await vi.waitFor(() => expect(second.rejections).toBeGreaterThan(0));
  expect(app.routeTo(lamp)).toBe('cloud');
});

it('the app keeps the lamp’s own link if the cloud can’t reach the lamp', async () => {
  const pingThroughCloud = `GET /device/${lamp.record.cloudDeviceId}/ping`;
  home.cloud.faults.add({ what: pingThroughCloud, status: 504 });
  const link = app.connectionOf(lamp.deviceId);

  const relay = await startRelay(app, { address: relayAddress, lamp });
  await vi.waitFor(() => expect(relay.rejections).toBeGreaterThan(1));

  expect(app.connectionOf(lamp.deviceId)).toBe(link);
  await expectCommandsToArrive();
});
