import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DeviceMessage } from '../messages/deviceMessage';
import {
  isLost,
  isLostAfterTenSeconds,
  isRefused,
  type SimulatedDelivery,
  simulateDevice,
  untilNothingIsPending,
} from './testing/simulateDevice';

/*
 * The app repeats lost commands, and refused ones if they stop the device. Commands expire after 21 seconds, and those
 * that stop a device after 30. The phone may sleep during that time.
 */

// How long the phone sleeps in the tests, in seconds.
const BEFORE_COMMANDS_EXPIRE = 15;
const AFTER_COMMANDS_EXPIRE = 25;
const BEFORE_STOPS_EXPIRE = 25;
const AFTER_STOPS_EXPIRE = 35;

const switchOn = { status: 'on' };
const stop = { cleaning: 'off' };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('a phone that has slept since a failed command', () => {
  it.each([
    [
      'a lost command that has not expired',
      { command: switchOn, failure: isLost, secondsAsleep: BEFORE_COMMANDS_EXPIRE },
    ],
    [
      'a refused stop that has not expired',
      { command: stop, failure: isRefused, secondsAsleep: BEFORE_STOPS_EXPIRE },
    ],
  ])('repeats %s', async (_, { command, failure, secondsAsleep }) => {
    const device = await submitAndFail(command, failure);

    sleepPhone(secondsAsleep);
    await untilNothingIsPending();

    expect(device.received).toEqual([command]);
  });

  it.each([
    [
      'a lost command that has expired',
      { command: switchOn, failure: isLost, secondsAsleep: AFTER_COMMANDS_EXPIRE },
    ],
    [
      'a refused stop that has expired',
      { command: stop, failure: isRefused, secondsAsleep: AFTER_STOPS_EXPIRE },
    ],
  ])('requests the state instead of repeating %s', async (_, { command, failure, secondsAsleep }) => {
    const device = await submitAndFail(command, failure);

    sleepPhone(secondsAsleep);
    device.stateRequests = 0; // only those after the sleep count
    await untilNothingIsPending();

    expect(device.received).toEqual([]);
    expect(device.stateRequests).toBe(1);
  });

  // A reset can't be replaced by later commands, but it expires like them. The app doesn't request the state after it.
  it('does not repeat a lost reset that has expired', async () => {
    const purifier = await submitAndFail({ action: 'reset', filter: true }, isLost);

    sleepPhone(AFTER_COMMANDS_EXPIRE);
    await untilNothingIsPending();

    expect(purifier.received).toEqual([]);
  });

  it('sends a new command only once, even if it learns only later that the expired one was lost', async () => {
    const lamp = await submitAndFail(switchOn, isLostAfterTenSeconds);

    sleepPhone(60);
    lamp.submit({ status: 'off' }); // arrives at once, before the app learns that the first command was lost
    await untilNothingIsPending();

    expect(lamp.received).toEqual([{ status: 'off' }]);
  });

  it('no longer starts a scene that it stored on the lamp too long ago', async () => {
    const startScene = { type: 'routine', action: 'start', id: '0' };
    const lamp = simulateDevice();
    lamp.submit({ type: 'routine', action: 'put', id: '0', scene: '117' });
    await vi.advanceTimersByTimeAsync(100);
    expect(lamp.pendingCommands.isOutdated(startScene)).toBe(false); // so the app would send it

    sleepPhone(AFTER_COMMANDS_EXPIRE);

    expect(lamp.pendingCommands.isOutdated(startScene)).toBe(true);
  });
});

it('a command expires at once if the clock is set back', async () => {
  const lamp = simulateDevice();
  lamp.nextDeliveries = [isLost];
  lamp.submit(switchOn);

  const HOUR = 3_600_000;
  vi.setSystemTime(Date.now() - HOUR); // the command's age is now unknown
  await untilNothingIsPending();

  expect(lamp.received).toEqual([]);
  expect(lamp.stateRequests).toBe(1);
});

/** Submits a command whose first delivery fails. If the app repeats it, it arrives. */
async function submitAndFail(command: DeviceMessage, failure: SimulatedDelivery) {
  const device = simulateDevice();
  device.nextDeliveries = [failure];
  device.submit(command);
  await vi.advanceTimersByTimeAsync(100);
  return device;
}

/** Lets time pass without running the timers, which stop while a phone sleeps. */
function sleepPhone(seconds: number): void {
  vi.setSystemTime(Date.now() + seconds * 1000);
}
