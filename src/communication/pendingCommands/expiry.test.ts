import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { isLost, isRefused, simulateDevice, untilNothingIsPending } from './testing/simulateDevice';

/*
 * The app repeats a lost command for 21 seconds, and then requests the device's state instead. Commands that stop a device
 * are more important: the app repeats them for 30 seconds, even if the device has refused them.
 */

const switchOn = { status: 'on' };
const stop = { cleaning: 'off' };
const resetFilter = { action: 'reset', filter: true };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// In each case, the first delivery of a command fails. Then the phone sleeps. `received` lists the messages that the device
// receives when the phone is awake again.
it.each([
  [
    'a lost command is repeated after 15 seconds',
    { command: switchOn, delivery: isLost, secondsAsleep: 15, received: [switchOn], stateRequests: 0 },
  ],
  [
    'a lost command has expired after 21 seconds',
    { command: switchOn, delivery: isLost, secondsAsleep: 21, received: [], stateRequests: 1 },
  ],
  [
    'a refused stop command is repeated even after 25 seconds',
    { command: stop, delivery: isRefused, secondsAsleep: 25, received: [stop], stateRequests: 0 },
  ],
  [
    'a refused stop command has expired after 30 seconds',
    { command: stop, delivery: isRefused, secondsAsleep: 30, received: [], stateRequests: 1 },
  ],
  // A reset isn't stored among the pending commands, so its age is checked separately.
  [
    'a lost reset has expired after 21 seconds',
    { command: resetFilter, delivery: isLost, secondsAsleep: 21, received: [], stateRequests: 0 },
  ],
])('%s', async (_, { command, delivery, secondsAsleep, received, stateRequests }) => {
  const device = simulateDevice();
  device.nextDeliveries = [delivery];
  device.submit(command);
  await vi.advanceTimersByTimeAsync(100);
  device.stateRequests = 0;

  vi.setSystemTime(Date.now() + secondsAsleep * 1000); // while the phone sleeps, its timers stop
  await untilNothingIsPending();

  expect(device.received).toEqual(received);
  expect(device.stateRequests).toBe(stateRequests);
});

it('a lost command has expired if the phone’s clock was set back, because its age is unknown then', async () => {
  const lamp = simulateDevice();
  lamp.nextDeliveries = [isLost];
  lamp.submit(switchOn);
  await vi.advanceTimersByTimeAsync(100);
  lamp.stateRequests = 0;

  vi.setSystemTime(Date.now() - 3_600_000); // an hour
  await untilNothingIsPending();

  expect(lamp.received).toEqual([]);
  expect(lamp.stateRequests).toBe(1);
});

it('a new command is sent only once if the lost one before it has expired', async () => {
  const lamp = simulateDevice();
  lamp.nextDeliveries = [isLost];
  lamp.submit(switchOn);
  await vi.advanceTimersByTimeAsync(100);

  vi.setSystemTime(Date.now() + 60_000); // the phone sleeps
  lamp.submit({ status: 'off' });
  await untilNothingIsPending();

  expect(lamp.received).toEqual([{ status: 'off' }]);
});
