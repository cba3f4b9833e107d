import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DeviceMessage } from '../messages/deviceMessage';
import {
  arrives,
  isLost,
  isLostAfterTenSeconds,
  isRefused,
  type SimulatedDelivery,
  simulateDevice,
  untilNothingIsPending,
} from './testing/simulateDevice';

/*
 * The app repeats a failed command until the command expires, and then requests the device's state instead. Commands that
 * stop a device are more important than others:
 *
 *                    repeated if       expire after
 *   stop commands    lost or refused   30 seconds
 *   other commands   lost              21 seconds
 */

const switchOn = { status: 'on' };
const stop = { cleaning: 'off' };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// While a phone sleeps, its clock goes on, but its timers stop. So the app checks a command's age after the sleep.
describe('a phone that has slept since a failed command', () => {
  it.each([
    ['a lost command after 15 of its 21 seconds', { command: switchOn, failure: isLost, secondsAsleep: 15 }],
    [
      'a refused stop command after 25 of its 30 seconds',
      { command: stop, failure: isRefused, secondsAsleep: 25 },
    ],
  ])('repeats %s', async (_, { command, failure, secondsAsleep }) => {
    const device = await submitToNewDevice(command, failure);

    sleepPhone(secondsAsleep);
    await untilNothingIsPending();

    expect(device.received).toEqual([command]); // the first delivery failed, so this is the repetition
  });

  it.each([
    ['a lost command whose 21 seconds are over', { command: switchOn, failure: isLost, secondsAsleep: 25 }],
    [
      'a refused stop command whose 30 seconds are over',
      { command: stop, failure: isRefused, secondsAsleep: 35 },
    ],
  ])('requests the state instead of repeating %s', async (_, { command, failure, secondsAsleep }) => {
    const device = await submitToNewDevice(command, failure);

    sleepPhone(secondsAsleep);
    device.stateRequests = 0; // only those after the sleep count
    await untilNothingIsPending();

    expect(device.received).toEqual([]);
    expect(device.stateRequests).toBe(1);
  });

  // A reset sets no value, so the app has no reason to request the state.
  it('does not repeat a lost reset whose 21 seconds are over', async () => {
    const purifier = await submitToNewDevice({ action: 'reset', filter: true }, isLost);

    sleepPhone(25);
    await untilNothingIsPending();

    expect(purifier.received).toEqual([]);
  });

  it('does not repeat an expired command if the user has sent a newer one', async () => {
    // The phone falls asleep before the app notices that this command is lost.
    const lamp = await submitToNewDevice(switchOn, isLostAfterTenSeconds);

    sleepPhone(60);
    lamp.submit({ status: 'off' });
    await untilNothingIsPending();

    expect(lamp.received).toEqual([{ status: 'off' }]);
  });
});

// The app plays a scene in two steps: it stores the scene on the lamp, and then starts it.
it('a scene is not started if the command that stored it is older than 21 seconds', async () => {
  const storeScene = { type: 'routine', action: 'put', id: '0', scene: '117' };
  const startScene = { type: 'routine', action: 'start', id: '0' };
  const lamp = await submitToNewDevice(storeScene, arrives);
  expect(lamp.pendingCommands.isOutdated(startScene)).toBe(false);

  sleepPhone(25);

  expect(lamp.pendingCommands.isOutdated(startScene)).toBe(true); // so the app doesn't send this command
});

// The app can then no longer tell how old the command is.
it('a lost command expires at once if the phone’s clock is set back', async () => {
  const lamp = await submitToNewDevice(switchOn, isLost);

  const HOUR = 3_600_000;
  vi.setSystemTime(Date.now() - HOUR);
  await untilNothingIsPending();

  expect(lamp.received).toEqual([]);
  expect(lamp.stateRequests).toBe(1); // instead of repeating the command
});

/** Submits a command. `firstDelivery` is what happens to it at first. If the app repeats the command, it arrives. */
async function submitToNewDevice(command: DeviceMessage, firstDelivery: SimulatedDelivery) {
  const device = simulateDevice();
  device.nextDeliveries = [firstDelivery];
  device.submit(command);
  await vi.advanceTimersByTimeAsync(100);
  return device;
}

/** Sets the clock forward without running the timers. */
function sleepPhone(seconds: number): void {
  vi.setSystemTime(Date.now() + seconds * 1000);
}
