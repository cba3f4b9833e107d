import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { isLost, isRefused, simulateDevice, untilNothingIsPending } from './testing/simulateDevice';

/*
 * The app repeats a lost command for 21 seconds, and then requests the device's state instead. Commands that stop a device
 * are more important: the app repeats them for 30 seconds, even if the device has refused them.
 */

const switchOn = { status: 'on' };
const stop = { cleaning: 'off' };
const resetFilter = { action: 'reset', filter: true };

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

// In each case, a command's first delivery fails. Before the app repeats the command, the phone sleeps until the command
// has this age in seconds. `received` lists what the device receives.
it.each([
  [
    'a lost command is repeated after 20 seconds',
    { command: switchOn, delivery: isLost, age: 20, received: [switchOn], stateRequests: 0 },
  ],
  [
    'a lost command has expired after 21 seconds',
    { command: switchOn, delivery: isLost, age: 21, received: [], stateRequests: 1 },
  ],
  [
    'a lost command has expired if the clock was set back by an hour, because its age is unknown then',
    { command: switchOn, delivery: isLost, age: -3600, received: [], stateRequests: 1 },
  ],
  [
    'a refused stop command is repeated even after 29 seconds',
    { command: stop, delivery: isRefused, age: 29, received: [stop], stateRequests: 0 },
  ],
  [
    'a refused stop command has expired after 30 seconds',
    { command: stop, delivery: isRefused, age: 30, received: [], stateRequests: 1 },
  ],
  // A reset isn't stored among the pending commands, so its age is checked separately.
  [
    'a lost reset has expired after 21 seconds',
    { command: resetFilter, delivery: isLost, age: 21, received: [], stateRequests: 0 },
  ],
])('%s', async (_, { command, delivery, age, received, stateRequests }) => {
  const device = simulateDevice();
  device.nextDeliveries = [delivery];
  device.submit(command);
  await vi.advanceTimersByTimeAsync(100);
  device.stateRequests = 0; // a refusal has already led to one

  vi.spyOn(Date, 'now').mockReturnValue(age * 1000); // the clock stops there, so the age is exact at the next attempt
  await untilNothingIsPending();

  expect(device.received).toEqual(received);
  expect(device.stateRequests).toBe(stateRequests);
});

it('a new command is sent only once if the lost one before it has expired', async () => {
  const lamp = simulateDevice();
  lamp.nextDeliveries = [isLost];
  lamp.submit(switchOn);
  await vi.advanceTimersByTimeAsync(100);

  vi.spyOn(Date, 'now').mockReturnValue(60_000); // the phone has slept for a minute
  lamp.submit({ status: 'off' });
  await untilNothingIsPending();

  expect(lamp.received).toEqual([{ status: 'off' }]);
});
