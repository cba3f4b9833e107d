import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DeviceMessage } from '../messages/deviceMessage';
import {
  isLost,
  isRefused,
  type SimulatedDelivery,
  simulateDevice,
  untilNothingIsPending,
} from './testing/simulateDevice';

/*
 * The app repeats a lost command for 21 seconds, and then requests the device's state instead. Commands that stop a device
 * are more important: the app repeats them for 30 seconds, even if the device has refused them.
 */

const switchOn = { status: 'on' };
const stop = { cleaning: 'off' };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Submits a command whose first delivery fails. A tenth of a second later, the phone can fall asleep. */
async function submitAndFail(command: DeviceMessage, failure: SimulatedDelivery) {
  const device = simulateDevice();
  device.nextDeliveries = [failure];
  device.submit(command);
  await vi.advanceTimersByTimeAsync(100);
  device.stateRequests = 0; // only later requests count
  return device;
}

/** While a phone sleeps, its clock goes on, but its timers stop. */
const letPhoneSleep = ({ seconds }: { seconds: number }) => vi.setSystemTime(Date.now() + seconds * 1000);

describe('after a failed command and a sleep, the phone', () => {
  it('repeats a lost command', async () => {
    const lamp = await submitAndFail(switchOn, isLost);
    letPhoneSleep({ seconds: 15 });
    await untilNothingIsPending();

    expect(lamp.received).toEqual([switchOn]);
  });

  it('requests the state instead of repeating a command after 21 seconds', async () => {
    const lamp = await submitAndFail(switchOn, isLost);
    letPhoneSleep({ seconds: 25 });
    await untilNothingIsPending();

    expect(lamp.received).toEqual([]);
    expect(lamp.stateRequests).toBe(1);
  });

  it('repeats a stop command even after 21 seconds and a refusal', async () => {
    const vacuum = await submitAndFail(stop, isRefused);
    letPhoneSleep({ seconds: 25 });
    await untilNothingIsPending();

    expect(vacuum.received).toEqual([stop]);
  });

  it('requests the state instead of repeating a stop command after 30 seconds', async () => {
    const vacuum = await submitAndFail(stop, isRefused);
    letPhoneSleep({ seconds: 35 });
    await untilNothingIsPending();

    expect(vacuum.received).toEqual([]);
    expect(vacuum.stateRequests).toBe(1);
  });

  // A reset isn't stored among the pending commands, so its age is checked separately.
  it('does not repeat a lost reset after 21 seconds', async () => {
    const resetFilter = { action: 'reset', filter: true };
    const purifier = await submitAndFail(resetFilter, isLost);
    letPhoneSleep({ seconds: 25 });
    await untilNothingIsPending();

    expect(purifier.received).toEqual([]);
  });

  it('sends a new command only once if the lost one has expired', async () => {
    const lamp = await submitAndFail(switchOn, isLost);
    letPhoneSleep({ seconds: 60 });
    lamp.submit({ status: 'off' });
    await untilNothingIsPending();

    expect(lamp.received).toEqual([{ status: 'off' }]);
  });
});

// The app can then no longer tell how old the command is.
it('a lost command expires at once if the phone’s clock is set back', async () => {
  const lamp = await submitAndFail(switchOn, isLost);
  const HOUR = 3_600_000;
  vi.setSystemTime(Date.now() - HOUR);
  await untilNothingIsPending();

  expect(lamp.received).toEqual([]);
  expect(lamp.stateRequests).toBe(1);
});
