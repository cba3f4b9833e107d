import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestSetUp, type TestSetUp } from './testing/startTestSetUp';

/*
 * A lamp of the home that was reset has to be set up again. The app then removes its old record, but first makes sure
 * that the lamp really was reset. Anyone nearby could offer a device with the same id.
 */

/** How soon the app repeats a failed deletion from the cloud. */
const DELETION_RETRY = 500;

let setUp: TestSetUp;
beforeAll(async () => {
  setUp = await startTestSetUp();
  // From a new device's Wi-Fi, the phone can't reach the cloud, so the old record is only deleted there after retries.
  // `settling` is how long the app expects its requests to be in flight.
  Object.assign(setUp.app.connectionTimeouts, { deletionRetry: DELETION_RETRY, settling: 1_500 });
});
afterEach(async () => {
  setUp.home.cloud.faults.clear();
  await setUp.cleanUp();
});
afterAll(() => setUp.close());

describe.each([
  ['over its own Wi-Fi', { name: 'Dining lamp', hasBluetooth: false }],
  ['over Bluetooth', { name: 'Sofa lamp', hasBluetooth: true }],
])('a lamp of the home that was reset and is set up again %s', (_, { name, hasBluetooth }) => {
  beforeEach(() => {
    // The app pings the lamp through the cloud, to find out whether it is still in use. This answer means that the lamp
    // is offline, although its status is 200.
    const lampIsOffline = { status: 200, body: { msg: 'device is probably offline' } };
    setUp.home.cloud.faults.add({ what: 'GET /device/*/ping', ...lampIsOffline });
  });

  it('is in the cloud afterwards', async () => {
    const lamp = await setUp.findResetLamp(name, { hasBluetooth });

    await setUp.finish();

    // The new record has the same id as the old one. By now, a late deletion of the old one would have arrived.
    await new Promise((resolve) => setTimeout(resolve, 2 * DELETION_RETRY));
    expect(setUp.isInCloud(lamp)).toBe(true);
  });

  it('is removed from the cloud if the user leaves before it has a network', async () => {
    const lamp = await setUp.findResetLamp(name, { hasBluetooth });
    setUp.tapNext();
    await setUp.untilStep('asking for the home network');

    setUp.leave();

    await vi.waitFor(() => expect(setUp.isInCloud(lamp)).toBe(false));
  });
});

describe.each([
  ['its own Wi-Fi', { hasBluetooth: false }],
  ['Bluetooth', { hasBluetooth: true }],
])('a stranger’s device that pretends over %s to be a lamp of the home', (_, { hasBluetooth }) => {
  it.each([
    ['first-generation lamp', 'Kitchen lamp'],
    ['newer lamp', 'Bedside lamp'],
  ])('is refused, and the real %s stays as it is', async (_, name) => {
    const lamp = setUp.home.device(name);
    await vi.waitFor(() => expect(setUp.app.connectionOf(lamp.deviceId)?.status).toBe('connected'));
    setUp.app.phone.setNetwork({ hasBluetooth });
    await unpackImpostorOf(lamp);

    await setUp.find(); // the setup finds the impostor
    setUp.tapNext(); // the user accepts it
    await setUp.untilStep('error');

    expect(setUp.getContext().error?.errorCode).toBe('OE-DIU'); // device in use
    expect(setUp.recordOf(lamp)).toBeDefined();
    expect(setUp.isInCloud(lamp)).toBe(true);
    expect(lamp.journal.list('factory_reset')).toEqual([]);
  });
});

/** Adds a new device that introduces itself with the id of a lamp that is in use. */
async function unpackImpostorOf({ deviceId, productId }: SimulatedDevice): Promise<void> {
  const hardwareRevision = '3'; // that of a newer lamp
  const impostor = await setUp.unpack('Impostor', hardwareRevision);
  const ident = {
    unit_id: deviceId,
    product_id: productId,
    fw_version: 'V1',
    fw_build: '1',
    hw_version: hardwareRevision,
    manufacturer_id: '',
  };
  const answer = { type: 'scan_wifi_results', ident };
  impostor.faults.add({ what: 'scan_wifi', body: answer }); // over Wi-Fi
  impostor.faults.add({ what: 'pmr-id', body: answer }); // over Bluetooth, with the same message
}
