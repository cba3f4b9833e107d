import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { bluetoothLamp, startTestSetUp, type TestSetUp, wifiLamp } from './testing/startTestSetUp';

let setUp: TestSetUp;
beforeAll(async () => {
  setUp = await startTestSetUp();
  // How the app checks whether a new lamp answers at home. The pauses are shorter than in the real app.
  Object.assign(setUp.app.connectionTimeouts, { serverStart: 1_000, serverPing: 200, serverRetry: 100 });
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

describe.each([
  ['over its own Wi-Fi', wifiLamp],
  ['over Bluetooth', bluetoothLamp],
])('a lamp that is set up %s', (_, kind) => {
  it('gets a new key if it loses power and the user tries again', async () => {
    const lamp = await setUp.findNewLamp(kind);
    const firstKey = setUp.getContext().aesKey;
    await lamp.unplug();
    await setUp.enterHomeNetwork();
    await setUp.untilStep('error');

    await lamp.plugIn();
    setUp.tapRetry();
    await setUp.untilStep('device found');
    await setUp.finish();

    expect(lamp.record.aesKey).not.toBe(firstKey);
    expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey); // or the app couldn't control the lamp
  });

  it('may ignore the app’s first three pings at home, because it may still be starting', async () => {
    const lamp = await setUp.findNewLamp(kind);
    await setUp.enterHomeNetwork();

    await ignoreThreePings(lamp);

    await setUp.untilStep('finished');
  });
});

/** Lets the lamp answer at home only when it is pinged for the fourth time. Until then, the app has to wait. */
async function ignoreThreePings({ atHome, journal }: SimulatedDevice): Promise<void> {
  atHome.faults.freeze();
  const getPings = () => journal.list().filter(({ what }) => what.startsWith('PUT'));
  await vi.waitFor(() => expect(getPings().length).toBeGreaterThanOrEqual(4));
  await setUp.untilStep('waiting for the device');
  atHome.faults.thaw();
}
