import { beforeEach, expect, it, vi } from 'vitest';
import { appActions } from '#/core/appSlice';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import {
  cloud,
  home,
  noLinkChecks,
  type Phone,
  startHome,
  startPhoneWithDevices,
} from './testing/phonesAtHome';
import { startRelay } from './testing/startRelay';

/*
 * Lamps of the first generation connect to the app. An attacker on the Wi-Fi can do so in a lamp's name, and withhold the
 * user's commands. The app then sees two links to the same lamp. It can't tell which one is real, so it uses the cloud for a
 * while.
 */

let app: Phone;
let lamp: SimulatedDevice;

beforeEach(startHome);
beforeEach(async () => {
  const times = {
    ...noLinkChecks,
    call: 50, // between two of the 15 calls to a lamp
  };
  app = await startPhoneWithDevices(times);
  lamp = home.device('Kitchen lamp');
  await app.untilLinkedTo(lamp); // and not to an attacker
});

const getLink = () => app.connectionOf(lamp.deviceId);

/** Lets an attacker connect to the app in the lamp's name. Each attacker needs an address of their own. */
const connectAttacker = ({ hostNumber = 60, delaysProof = false } = {}) =>
  startRelay(app, { address: `${home.subnet}.${hostNumber}`, lamp, delaysProof });

async function expectLampToObey(): Promise<void> {
  await app.send(lamp, { brightness: { percentage: 30 } });
  await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 30 }));
}

it('the lamp obeys through the cloud if an attacker connects', async () => {
  await connectAttacker();

  await app.untilRoute(lamp, 'cloud');
  await expectLampToObey();
});

it('the lamp obeys through the cloud if an attacker connects at the same time as the lamp', async () => {
  app.dispatch(appActions.setCloudOnly(true)); // both have to wait
  getLink()?.client?.disconnect();
  await connectAttacker();
  app.dispatch(appActions.setCloudOnly(false));

  await app.untilRoute(lamp, 'cloud');
  await expectLampToObey();
});

it('some time after an attack, the app calls the lamp, which then opens its own link again', async () => {
  // How long the app uses the cloud after an attack, instead of 15 minutes. By then, all earlier calls are over.
  app.connectionTimeouts.relaySuspicion = 2_000;
  // While a lamp is connected to any phone, it only connects to those that call it.
  const otherApp = await startPhoneWithDevices();
  await otherApp.untilRoute(lamp, 'local');
  const attacker = await connectAttacker();
  await app.untilRoute(lamp, 'cloud');

  attacker.stop();

  await app.untilLinkedTo(lamp); // and not to an attacker
});

it('while the app uses the cloud, it refuses an attacker who was already connecting', async () => {
  const slowAttacker = await connectAttacker({ delaysProof: true });
  await connectAttacker({ hostNumber: 61 });
  await app.untilRoute(lamp, 'cloud'); // because of the second attacker

  slowAttacker.forwardProof();

  await vi.waitFor(() => expect(slowAttacker.rejections).toBeGreaterThanOrEqual(1));
  expect(slowAttacker.withheldMessages).toBe(0);
  expect(getLink()?.type).toBe('cloud');
});

it('the app keeps the lamp’s own link if the cloud can’t reach the lamp', async () => {
  cloud.faults.add({ what: `GET /device/${lamp.record.cloudDeviceId}/ping`, status: 504 });
  const ownLink = getLink();

  const attacker = await connectAttacker();
  await vi.waitFor(() => expect(attacker.rejections).toBeGreaterThanOrEqual(2)); // the attacker has tried again

  expect(getLink()).toBe(ownLink);
  await expectLampToObey();
});
