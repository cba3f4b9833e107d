import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ProductIds } from '#/core/productIds';
import {
  arrivesAfterOneSecond,
  isLost,
  simulateDevice,
  untilNothingIsPending,
} from './testing/simulateDevice';

// The app plays a scene with two commands: one stores it on the device, and the other starts it.
const storeScene = { type: 'routine', action: 'put', id: '0', scene: '117' };
const startScene = { type: 'routine', action: 'start', id: '0' };

const switchOff = { status: 'off' };
const changeColour = { color: 'blue' };
const changeFanSpeed = { p_level: 3 };

const { E27_RGB, AIR_PUVRA } = ProductIds;

/** Waits until the device has answered a command, which takes ten milliseconds by default. */
const untilAnswered = () => vi.advanceTimersByTimeAsync(100);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('a stored scene can be started', async () => {
  const lamp = simulateDevice();
  lamp.submit(storeScene);
  await untilAnswered();
  expect(lamp.pendingCommands.isOutdated(startScene)).toBe(false);

  lamp.submit(startScene); // must not be mistaken for a repetition of the command that stores the scene
  await untilAnswered();

  expect(lamp.received).toEqual([storeScene, startScene]);
});

// The app doesn't start a stored scene that is outdated.
describe('a stored scene is', () => {
  it.each([
    [
      'outdated after a lamp was switched off',
      { productId: E27_RGB, newCommand: switchOff, isOutdated: true },
    ],
    [
      'outdated after a new colour of a lamp',
      { productId: E27_RGB, newCommand: changeColour, isOutdated: true },
    ],
    [
      'outdated after a new fan speed of a purifier',
      { productId: AIR_PUVRA, newCommand: changeFanSpeed, isOutdated: true },
    ],
    [
      'still valid after a new colour of a purifier’s light, because scenes only control its fan',
      { productId: AIR_PUVRA, newCommand: changeColour, isOutdated: false },
    ],
  ])('%s', async (_, { productId, newCommand, isOutdated }) => {
    const device = simulateDevice({ productId });
    device.submit(storeScene);
    await untilAnswered();
    device.submit(newCommand);
    await untilAnswered();

    expect(device.pendingCommands.isOutdated(startScene)).toBe(isOutdated);
  });

  it.each([
    ['still valid after 20 seconds', { secondsAsleep: 20, isOutdated: false }],
    [
      'outdated after 21 seconds, because the user no longer expects it',
      { secondsAsleep: 21, isOutdated: true },
    ],
  ])('%s, even if the phone was asleep', async (_, { secondsAsleep, isOutdated }) => {
    const lamp = simulateDevice();
    lamp.submit(storeScene);
    await untilAnswered();

    vi.setSystemTime(Date.now() + secondsAsleep * 1000); // while the phone sleeps, its timers stop

    expect(lamp.pendingCommands.isOutdated(startScene)).toBe(isOutdated);
  });
});

it('the app sends "off" again if an older scene arrives after it', async () => {
  const lamp = simulateDevice();
  lamp.nextDeliveries = [arrivesAfterOneSecond]; // the scene; later commands arrive at once

  lamp.submit(storeScene);
  lamp.submit(switchOff);
  await untilAnswered();
  expect(lamp.received).toEqual([switchOff]); // the scene is still on its way

  await untilNothingIsPending();
  expect(lamp.received).toEqual([switchOff, storeScene, switchOff]); // in case the late scene has undone it
});

// When the app notices that a command was lost at home, it sends the command again through the cloud.
describe('a scene that was lost at home', () => {
  let lamp: ReturnType<typeof simulateDevice>;

  beforeEach(() => {
    lamp = simulateDevice();
    lamp.nextDeliveries = [isLost];
    lamp.submit(storeScene);
  });

  it('is sent again', async () => {
    await untilNothingIsPending();

    expect(lamp.receivedThroughCloud).toEqual([storeScene]);
  });

  it('is not sent again if a new colour has replaced it', async () => {
    lamp.submit(changeColour);
    await untilNothingIsPending();

    expect(lamp.receivedThroughCloud).toEqual([]);
  });
});

it('a scene that a purifier has lost is sent again even after a new colour of its light', async () => {
  const purifier = simulateDevice({ productId: AIR_PUVRA });
  purifier.nextDeliveries = [isLost];

  purifier.submit(storeScene);
  purifier.submit(changeColour); // scenes only control the fan
  await untilNothingIsPending();

  expect(purifier.receivedThroughCloud).toEqual([storeScene]);
});
