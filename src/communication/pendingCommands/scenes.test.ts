import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ProductIds } from '#/core/productIds';
import type { DeviceMessage } from '../messages/deviceMessage';
import {
  arrivesAfterOneSecond,
  isLost,
  simulateDevice,
  untilNothingIsPending,
} from './testing/simulateDevice';

// The app plays a scene in two steps: it stores the scene on the device, and then starts it.
const storeScene = { type: 'routine', action: 'put', id: '0', scene: '117' };
const startScene = { type: 'routine', action: 'start', id: '0' };

/** The app only starts a stored scene if no newer command has replaced it in the meantime. */
const willStartScene = ({ pendingCommands }: ReturnType<typeof simulateDevice>) =>
  !pendingCommands.isOutdated(startScene);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('a command that replaces a scene', () => {
  it('is repeated if the scene arrives after it', async () => {
    const lamp = simulateDevice();

    lamp.nextDeliveries = [arrivesAfterOneSecond]; // only the scene; later commands arrive at once
    lamp.submit(storeScene);
    await vi.advanceTimersByTimeAsync(200); // the scene is still on its way
    lamp.submit({ status: 'off' });
    await untilNothingIsPending();

    expect(lamp.received).toEqual([
      { status: 'off' },
      storeScene, // arrives late, and would undo the command
      { status: 'off' }, // so the app repeats it
    ]);
  });

  it('keeps the app from starting the scene', () => {
    const lamp = simulateDevice();
    lamp.submit(storeScene);
    expect(willStartScene(lamp)).toBe(true);

    lamp.submit({ status: 'off' });

    expect(willStartScene(lamp)).toBe(false);
  });
});

// If a command is lost at home, the app sends it again through the cloud, unless a newer command has replaced it.
describe('a scene that is lost on the home network', () => {
  it.each([
    ['a lamp gets a new colour', ProductIds.E27_RGB, { color: 'blue' }],
    ['a purifier gets a new fan speed', ProductIds.AIR_PUVRA, { p_level: 3 }],
  ])('is neither started nor sent again through the cloud if %s', async (_, productId, newCommand) => {
    const device = await loseSceneAndSubmit(newCommand, productId);
    expect(willStartScene(device)).toBe(false);

    await untilNothingIsPending();
    expect(device.receivedThroughCloud).toEqual([]); // the new command has arrived at home
  });

  // A purifier's scenes only control its fan, so a new colour of its light doesn't replace them.
  it('is still started and sent again if only the colour of a purifier’s light changes', async () => {
    const purifier = await loseSceneAndSubmit({ color: 'blue' }, ProductIds.AIR_PUVRA);
    expect(willStartScene(purifier)).toBe(true);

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
