import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';
import { startRelay } from './testing/startRelay';

/*
 * Anyone on the Wi-Fi can relay the messages between a lamp and the app, and then withhold the user's commands. The app
 * can't recognise a relay, but it notices that the lamp answers from two addresses. It then uses the cloud for a while.
 *
 * A link is only accepted with a proof that the lamp knows its key. A relay passes on the lamp's own proof.
 */

let home: TestHome;
let app: AppAtHome;
let lamp: SimulatedDevice;

beforeAll(async () => {
  home = await startTestHome();
  // After an attack, the app uses the cloud for two seconds. Its regular checks are so rare that none runs here.
  app = await startAppAtHome(home, { times: { relaySuspicion: 2_000, linkCheck: 600_000 } });
  lamp = home.device('Kitchen lamp');
});
beforeEach(async () => {
  const ownLink = { type: 'local', status: 'connected', ipAddress: lamp.address };
  await vi.waitFor(() => expect(app.connectionOf(lamp.deviceId)).toMatchObject(ownLink));
  lamp.change({ brightness: { percentage: 100 } });
});
afterEach(() => home.cloud.faults.clear());
afterAll(async () => {
  await app.close();
  await home.close();
});

let relays = 0;
/** Connects to the app in the lamp's name, from an address that nothing else uses. */
const connectRelay = (options: { holdsProof?: boolean } = {}) =>
  startRelay(app, { address: `${home.subnet}.${60 + relays++}`, lamp, ...options });

async function expectCommandsToArrive(): Promise<void> {
  await app.send(lamp, { brightness: { percentage: 30 } });
  await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 30 }));
}

it('the app uses the cloud if a relay connects while the lamp is connected', async () => {
  await connectRelay();

  await app.untilRoute(lamp, 'cloud');
  await expectCommandsToArrive();
});

it('the app uses the cloud if a relay connects before the lamp does', async () => {
  // The app accepts no links at home until the relay is there.
  app.store.dispatch(appActions.setCloudOnly(true));
  app.connectionOf(lamp.deviceId)?.client?.disconnect();
  await connectRelay();
  app.store.dispatch(appActions.setCloudOnly(false));

  await app.untilRoute(lamp, 'cloud');
  await expectCommandsToArrive();
});

it('the app refuses a slow relay that was still connecting when another one was noticed', async () => {
  // The lamp proves that it has its key, but the slow relay doesn't pass this on yet.
  const slowRelay = await connectRelay({ holdsProof: true });
  await connectRelay();
  await app.untilRoute(lamp, 'cloud'); // the other relay has been noticed

  slowRelay.sendProof();

  await vi.waitFor(() => expect(slowRelay.rejections).toBeGreaterThan(0));
  expect(app.routeTo(lamp)).toBe('cloud');
});

it('the app keeps the lamp’s own link if the cloud can’t reach the lamp', async () => {
  const pingThroughCloud = `GET /device/${lamp.record.cloudDeviceId}/ping`;
  home.cloud.faults.add({ what: pingThroughCloud, status: 504 });
  const link = app.connectionOf(lamp.deviceId);

  const relay = await connectRelay();
  await vi.waitFor(() => expect(relay.rejections).toBeGreaterThan(1)); // also when it tries again

  expect(app.connectionOf(lamp.deviceId)).toBe(link);
  await expectCommandsToArrive();
});
