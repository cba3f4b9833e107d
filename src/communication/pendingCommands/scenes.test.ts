import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ProductIds } from '#/core/productIds';
import type { DeviceMessage } from '../messages/deviceMessage';
import {
  arrivesAfterOneSecond,
  isLost,
  simulateDevice,
  untilNothingIsPending,
} from './testing/simulateDevice';

// The app plays a scene with two commands. The first stores the scene on the device, and the second starts it.
const storeScene = { type: 'routine', action: 'put', id: '0', scene: '117' };

/** Whether the app would still send the second command now. */
function wouldStartScene({ pendingCommands }: ReturnType<typeof simulateDevice>): boolean {
  return !pendingCommands.isOutdated({ type: 'routine', action: 'start', id: '0' });
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('the app no longer starts a stored scene', () => {
  it('after a newer command', () => {
    const lamp = simulateDevice();
    lamp.submit(storeScene);
    expect(wouldStartScene(lamp)).toBe(true);

    lamp.submit({ status: 'off' });
    expect(wouldStartScene(lamp)).toBe(false);
  });

  it('if the phone has slept for more than 21 seconds since the scene was stored', async () => {
    const lamp = simulateDevice();
    lamp.submit(storeScene);
    await vi.advanceTimersByTimeAsync(100);
    expect(wouldStartScene(lamp)).toBe(true);

    vi.setSystemTime(Date.now() + 25_000);
    expect(wouldStartScene(lamp)).toBe(false);
  });
});

it('a command is repeated if an earlier one, which stores a scene, arrives after it', async () => {
  const lamp = simulateDevice();
  lamp.nextDeliveries = [arrivesAfterOneSecond]; // later commands arrive at once
  lamp.submit(storeScene);
  await vi.advanceTimersByTimeAsync(200);
  lamp.submit({ status: 'off' });
  await untilNothingIsPending();

  expect(lamp.received).toEqual([{ status: 'off' }, storeScene, { status: 'off' }]);
});

// If a command is lost at home, the app sends it again through the cloud, unless a newer command has replaced it.
describe('a lost command that stores a scene', () => {
  /** Submits a new command before the app notices that the first one is lost. */
  async function loseSceneAndSubmit(newCommand: DeviceMessage, productId: string) {
    const device = simulateDevice({ productId });
    device.nextDeliveries = [isLost];
    device.submit(storeScene);
    await vi.advanceTimersByTimeAsync(200);
    device.submit(newCommand);
    return device;
  }

  it('is replaced by a lamp’s new colour', async () => {
    const lamp = await loseSceneAndSubmit({ color: 'blue' }, ProductIds.E27_RGB);
    expect(wouldStartScene(lamp)).toBe(false);

    await untilNothingIsPending();
    expect(lamp.receivedThroughCloud).toEqual([]);
  });

  it('is replaced by a purifier’s new fan speed', async () => {
    const purifier = await loseSceneAndSubmit({ p_level: 3 }, ProductIds.AIR_PUVRA);
    expect(wouldStartScene(purifier)).toBe(false);

    await untilNothingIsPending();
    expect(purifier.receivedThroughCloud).toEqual([]);
  });

  // A purifier's scenes only control its fan.
  it('is not replaced by a new colour of a purifier’s light', async () => {
    const purifier = await loseSceneAndSubmit({ color: 'blue' }, ProductIds.AIR_PUVRA);
    expect(wouldStartScene(purifier)).toBe(true);

    await untilNothingIsPending();
    expect(purifier.receivedThroughCloud).toEqual([storeScene]);
  });
});
