import { afterAll, afterEach, beforeAll, describe, expect, it } from 'vitest';
import { type SetUpsWithLogs, startSetUpsWithLogs } from './testing/startSetUpsWithLogs';
import { bluetoothLamp, firstGenerationLamp, wifiLamp } from './testing/startTestSetUp';

// The Wi-Fi password and the lamp's keys must not appear in logs, nor in files that aren't protected.

let setUp: SetUpsWithLogs;
beforeAll(async () => {
  setUp = await startSetUpsWithLogs();
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

describe.each([
  ['of the first generation', firstGenerationLamp],
  ['with its own Wi-Fi', wifiLamp],
  ['with Bluetooth', bluetoothLamp],
])('no secrets of a lamp %s leak', (_, kind) => {
  it('while it is set up', async () => {
    const lamp = await setUp.findNewLamp(kind);
    await setUp.finish();
    await setUp.untilStored(lamp);

    expect(await setUp.findLeaks()).toEqual([]);
  });

  it('if it loses power during its setup, and the user tries again', async () => {
    const lamp = await setUp.findNewLamp(kind);
    await lamp.unplug();
    await setUp.enterHomeNetwork();
    await setUp.untilStep('error');
    await lamp.plugIn();
    setUp.tapRetry();
    await setUp.untilStep('device found');
    await setUp.finish();
    await setUp.untilStored(lamp);

    expect(await setUp.findLeaks()).toEqual([]);
  });
});
