import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ProductIds } from '#/core/productIds';
import {
  arrivesAfterOneSecond,
  isLost,
  simulateDevice,
  untilArrived,
  untilNothingIsPending,
} from './testing/simulateDevice';

const { E27_RGB, AIR_PUVRA } = ProductIds;

/** The command for a scene. A device stores it like a routine, in the slot with the number 0. */
const scene = { type: 'routine', action: 'put', id: '0', scene: '117' };
const switchOff = { status: 'off' };
const changeColour = { color: 'blue' };
const changeFanSpeed = { p_level: 3 };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('the app sends "off" again if an older scene arrives after it', async () => {
  const lamp = simulateDevice();
  lamp.nextDeliveries = [arrivesAfterOneSecond]; // the scene; later commands arrive at once

  lamp.submit(scene);
  lamp.submit(switchOff);
  await untilArrived();
  expect(lamp.received).toEqual([switchOff]); // the scene is still on its way

  await untilNothingIsPending();
  expect(lamp.received).toEqual([switchOff, scene, switchOff]); // the scene had switched the lamp on
});

// When the app notices that a command was lost at home, it sends the command again through the cloud.
describe('a scene that was lost at home', () => {
  it.each([
    ['a lamp’s new colour', { productId: E27_RGB, newCommand: changeColour }],
    ['a purifier’s new fan speed', { productId: AIR_PUVRA, newCommand: changeFanSpeed }],
  ])('is not sent again if %s has replaced it', async (_, { productId, newCommand }) => {
    const device = simulateDevice({ productId });
    device.nextDeliveries = [isLost];

    device.submit(scene);
    device.submit(newCommand);
    await untilNothingIsPending();

    expect(device.receivedThroughCloud).toEqual([]);
  });

  it('is sent again after a new colour of a purifier’s light, because scenes only control its fan', async () => {
    const purifier = simulateDevice({ productId: AIR_PUVRA });
    purifier.nextDeliveries = [isLost];

    purifier.submit(scene);
    purifier.submit(changeColour);
    await untilNothingIsPending();

    expect(purifier.receivedThroughCloud).toEqual([scene]);
  });
});
