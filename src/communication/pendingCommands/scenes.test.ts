import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ProductIds } from '#/core/productIds';
import {
  arrivesAfterOneSecond,
  isLost,
  letPhoneSleep,
  simulateDevice,
  untilArrived,
  untilNothingIsPending,
} from './testing/simulateDevice';

// The app plays a scene with two commands: one stores it on the device, and the other starts it.
const storeScene = { type: 'routine', action: 'put', id: '0', scene: '117' };
const startScene = { type: 'routine', action: 'start', id: '0' };

const { E27_RGB, AIR_PUVRA } = ProductIds;
const switchOff = { status: 'off' };
const changeColour = { color: 'blue' };
const changeFanSpeed = { p_level: 3 };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('a stored scene is not started', () => {
  it.each([
    ['a lamp was switched off', { productId: E27_RGB, newCommand: switchOff }],
    ['a lamp’s colour was changed', { productId: E27_RGB, newCommand: changeColour }],
    ['a purifier’s fan speed was changed', { productId: AIR_PUVRA, newCommand: changeFanSpeed }],
  ])('if %s in the meantime', async (_, { productId, newCommand }) => {
    const device = simulateDevice({ productId });
    device.submit(storeScene);
    await untilArrived();
    device.submit(newCommand);
    await untilArrived();

    device.submit(startScene);
    await untilArrived();

    expect(device.received).toEqual([storeScene, newCommand]);
  });

  it('after 21 seconds, because the user no longer expects it, even if the phone was asleep', async () => {
    const lamp = simulateDevice();
    lamp.submit(storeScene);
    await untilArrived();

    letPhoneSleep({ seconds: 21 });
    lamp.submit(startScene);
    await untilArrived();

    expect(lamp.received).toEqual([storeScene]);
  });
});

describe('a stored scene is started', () => {
  it('up to 20 seconds later', async () => {
    const lamp = simulateDevice();
    lamp.submit(storeScene);
    await untilArrived();

    letPhoneSleep({ seconds: 20 });
    lamp.submit(startScene);
    await untilArrived();

    expect(lamp.received).toEqual([storeScene, startScene]);
  });

  it('even if the colour of a purifier’s light was changed, because scenes only control its fan', async () => {
    const purifier = simulateDevice({ productId: AIR_PUVRA });
    purifier.submit(storeScene);
    await untilArrived();
    purifier.submit(changeColour);
    await untilArrived();

    purifier.submit(startScene);
    await untilArrived();

    expect(purifier.received).toEqual([storeScene, changeColour, startScene]);
  });
});

it('the app sends "off" again if an older scene arrives after it', async () => {
  const lamp = simulateDevice();
  lamp.nextDeliveries = [arrivesAfterOneSecond]; // the scene; later commands arrive at once

  lamp.submit(storeScene);
  lamp.submit(switchOff);
  await untilArrived();
  expect(lamp.received).toEqual([switchOff]); // the scene is still on its way

  await untilNothingIsPending();
  expect(lamp.received).toEqual([switchOff, storeScene, switchOff]); // in case the late scene has undone it
});

// When the app notices that a command was lost at home, it sends the command again through the cloud.
describe('a scene that was lost at home', () => {
  it.each([
    ['a lamp’s new colour', { productId: E27_RGB, newCommand: changeColour }],
    ['a purifier’s new fan speed', { productId: AIR_PUVRA, newCommand: changeFanSpeed }],
  ])('is not sent again if %s has replaced it', async (_, { productId, newCommand }) => {
    const device = simulateDevice({ productId });
    device.nextDeliveries = [isLost];

    device.submit(storeScene);
    device.submit(newCommand);
    await untilNothingIsPending();

    expect(device.receivedThroughCloud).toEqual([]);
  });

  it('is sent again after a new colour of a purifier’s light, because scenes only control its fan', async () => {
    const purifier = simulateDevice({ productId: AIR_PUVRA });
    purifier.nextDeliveries = [isLost];

    purifier.submit(storeScene);
    purifier.submit(changeColour);
    await untilNothingIsPending();

    expect(purifier.receivedThroughCloud).toEqual([storeScene]);
  });
});
