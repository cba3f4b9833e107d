import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ProductIds } from '#/core/productIds';
import type { DeviceMessage } from '../messages/deviceMessage';
import {
  arrivesAfterOneSecond,
  isLost,
  simulateDevice,
  untilNothingIsPending,
} from './testing/simulateDevice';

// A scene is played in two steps: the app stores it on the device, and then starts it. It doesn't start a scene that a
// later command has replaced in the meantime. The command that starts it is then outdated.
const storeScene = { type: 'routine', action: 'put', id: '0', scene: '117' };
const startScene = { type: 'routine', action: 'start', id: '0' };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('a command that replaces a scene', () => {
  it('is repeated if the scene arrives after it', async () => {
    const lamp = simulateDevice();
    lamp.nextDeliveries = [arrivesAfterOneSecond]; // only the scene; later commands arrive at once

    lamp.submit(storeScene);
    await vi.advanceTimersByTimeAsync(200);
    lamp.submit({ status: 'off' });
    await untilNothingIsPending();

    expect(lamp.received).toEqual([{ status: 'off' }, storeScene, { status: 'off' }]);
  });

  it('keeps the app from starting the scene', () => {
    const lamp = simulateDevice();
    lamp.submit(storeScene);
    expect(lamp.pendingCommands.isOutdated(startScene)).toBe(false);

    lamp.submit({ status: 'off' });

    expect(lamp.pendingCommands.isOutdated(startScene)).toBe(true);
  });
});

describe('if a scene is lost at home, the app', () => {
  it.each([
    ['a lamp that has a new colour by now', ProductIds.E27_RGB, { color: 'blue' }],
    ['a purifier that has a new fan speed by now', ProductIds.AIR_PUVRA, { p_level: 3 }],
  ])('neither repeats nor starts it on %s', async (_, productId, newCommand) => {
    const device = await loseSceneAndSubmit(newCommand, productId);
    expect(device.pendingCommands.isOutdated(startScene)).toBe(true);

    await untilNothingIsPending();
    expect(device.receivedThroughCloud).toEqual([]);
  });

  // A purifier's scenes only control its fan, so a colour doesn't replace them.
  it('repeats it through the cloud on a purifier that only has a new colour', async () => {
    const purifier = await loseSceneAndSubmit({ color: 'blue' }, ProductIds.AIR_PUVRA);
    expect(purifier.pendingCommands.isOutdated(startScene)).toBe(false);

    await untilNothingIsPending();
    expect(purifier.receivedThroughCloud).toEqual([storeScene]);
  });
});

/** Submits a new command before the app notices that the scene is lost. */
async function loseSceneAndSubmit(newCommand: DeviceMessage, productId: string) {
  const device = simulateDevice({ productId });
  device.nextDeliveries = [isLost];
  device.submit(storeScene);
  await vi.advanceTimersByTimeAsync(200);
  device.submit(newCommand);
  return device;
}
