/*
 * Runs commands to simulated devices through `PendingCommands` under a fake clock, and compares
 * what arrives with what was asked for last. A typical test first decides the fate of the
 * messages, then submits commands, moves the clock and lets everything settle before it checks.
 * Fates have to be set before the submit they are meant for, because a command can leave at once.
 * The cases begin with stops, which are retried, and go on to unreachable devices, sliders,
 * rerouting after a loss, resets and late answers.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  arrives,
  arrivesAfterOneSecond,
  isLost,
  isRefused,
  simulateDevice,
  timesOut,
  untilNothingIsPending,
} from './testing/simulateDevice';

/*
 * Messages can be lost or overtake each other, but the device must end up in the state that the user has requested
 * last. So the app repeats a command if an earlier one may have arrived after it.
 *
 * `nextDeliveries` says what happens to the next messages on their way to the device, and `usualDelivery` to all others.
 */

const drive = { direction: 1 };
/**
 * `cleaning: 'off'` counts as a stop in `commandRules.ts`, so it is sent even while other messages
 * are in flight, and it is kept after a failure. The same property with `'on'` gets neither
 * treatment.
 */
const stop = { cleaning: 'off' };
const clean = { cleaning: 'on' };
/** Sends the vacuum to its dock. */
const dock = { workingmode: 9 };

// Submission times come from `Date.now()` and retries from `setTimeout`. Vitest fakes both, so
// they stay in step and time passes only where a test advances it.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// `drive` says what happens to the message "drive", and `stops` what happens to the first messages "stop". Later ones
// arrive. `received` lists all messages that the vacuum receives.
describe('a vacuum that is stopped 0.2 seconds after the start of a drive', () => {
  /** The answer takes so long that a late "drive" arrives before it. */
  const isAnsweredLate = { ...arrives, outcomeAfter: 990 };

  // The last case depends on `validFromAttempt`. Once the outcome of "drive" is known, that number
  // rises above the number of the first "stop". The success of that "stop", reported 990 ms after
  // it was sent at 200 ms, then no longer counts, and the command stays pending through the
  // refusal until another "stop" is accepted.
  it.each([
    [
      'receives each command once on a good network',
      { drive: arrives, stops: [arrives], received: [drive, stop] },
    ],
    [
      'is stopped again if "drive" arrives after "stop"',
      { drive: arrivesAfterOneSecond, stops: [arrives], received: [stop, drive, stop] },
    ],
    [
      'is stopped again if "drive" is lost, because it could still have arrived after "stop"',
      { drive: isLost, stops: [arrives], received: [stop, stop] },
    ],
    [
      'is sent a second "stop" if the first is refused',
      { drive: arrives, stops: [isRefused], received: [drive, stop] },
    ],
    [
      'is sent a second "stop" if the first is lost, even before the app notices the loss',
      { drive: arrives, stops: [timesOut], received: [drive, stop] },
    ],
    [
      'is sent "stop" until it accepts one, even if "drive" arrives in the meantime',
      { drive: arrivesAfterOneSecond, stops: [isRefused, isRefused], received: [drive, stop] },
    ],
    [
      'is stopped again if the answer to "stop" arrives only after "drive" has undone it',
      { drive: arrivesAfterOneSecond, stops: [isAnsweredLate, isRefused], received: [stop, drive, stop] },
    ],
  ])('%s', async (_, { drive: driveDelivery, stops: stopDeliveries, received }) => {
    const vacuum = simulateDevice();
    // Fates are used up in sending order, so "drive" must come first and the rest fall to the
    // attempts at "stop".
    vacuum.nextDeliveries = [driveDelivery, ...stopDeliveries];

    vacuum.submit(drive);
    await vi.advanceTimersByTimeAsync(200);
    vacuum.submit(stop);
    await untilNothingIsPending();

    expect(vacuum.received).toEqual(received);
    expect(vacuum.receivedThroughCloud).toEqual([]); // because the vacuum can be reached at home
  });
});

describe('a "stop" that the vacuum refuses is repeated', () => {
  it.each([
    ['drive', drive],
    ['dock', dock],
    ['clean', clean],
  ])('until the user sends another command: %s', async (_, nextCommand) => {
    const vacuum = simulateDevice();
    vacuum.usualDelivery = isRefused;
    vacuum.submit(stop);
    await vi.advanceTimersByTimeAsync(2500);

    // Deliveries must work again before the next command is submitted. From here on a leftover
    // retry of "stop" would arrive too and show up in `received`, so the check below also proves
    // that it was dropped.
    vacuum.usualDelivery = arrives;
    vacuum.submit(nextCommand);
    await untilNothingIsPending();

    expect(vacuum.received).toEqual([nextCommand]);
  });

  it('until another phone sends a command', async () => {
    const vacuum = simulateDevice();
    vacuum.usualDelivery = isRefused;
    vacuum.submit(stop);
    await vi.advanceTimersByTimeAsync(1500);

    // This only deletes the pending "stop", which sets the same property, and sends nothing
    // itself. `received` therefore stays empty although deliveries work again.
    vacuum.pendingCommands.dropReplacedBy(clean); // called for each message from another phone
    vacuum.usualDelivery = arrives;
    await untilNothingIsPending();

    expect(vacuum.received).toEqual([]);
  });

  it('even after another phone has reported the vacuum’s state, which is no command', async () => {
    const vacuum = simulateDevice();
    vacuum.nextDeliveries = [isRefused];
    vacuum.submit(stop);

    // `wantedValuesOf` returns nothing for a status message, so there is nothing to replace, even
    // though the value is the same as that of the pending "stop".
    vacuum.pendingCommands.dropReplacedBy({ type: 'status', cleaning: 'off' });
    await untilNothingIsPending();

    expect(vacuum.received).toEqual([stop]);
  });
});

describe('while a vacuum can’t be reached, a "stop"', () => {
  // Without a route, a stop stays pending and a timer looks for a route again and again. What ends
  // the wait is `stopLifetime`, which has to lie between the two durations tested here.
  it.each([
    ['waits for 20 seconds', { secondsAway: 20, received: [stop] }],
    // By then, the user has probably stopped the vacuum by hand.
    ['is dropped within 40 seconds', { secondsAway: 40, received: [] }],
  ])('%s', async (_, { secondsAway, received }) => {
    const vacuum = simulateDevice();
    vacuum.isReachable = false;
    vacuum.submit(stop);

    await vi.advanceTimersByTimeAsync(secondsAway * 1000);
    vacuum.isReachable = true;
    await untilNothingIsPending();

    expect(vacuum.received).toEqual(received);
  });

  // "drive" conflicts with the first "stop" and removes it, then is dropped itself for want of a
  // route. The second "stop" is a fresh entry with a single timer, so one message goes out.
  it('is the only command that waits, and is sent only once', async () => {
    const vacuum = simulateDevice();
    vacuum.isReachable = false;
    vacuum.submit(stop);
    vacuum.submit(drive);
    vacuum.submit(stop);

    await vi.advanceTimersByTimeAsync(5000);
    vacuum.isReachable = true;
    await untilNothingIsPending();

    expect(vacuum.received).toEqual([stop]);
  });
});

describe('while the user drags a slider, there are at most', () => {
  it.each([
    ['two messages in flight if they may overtake each other', { keepsOrder: false, mostInFlight: 2 }],
    ['one message in flight if they stay in order', { keepsOrder: true, mostInFlight: 1 }],
  ])('%s', async (_, { keepsOrder, mostInFlight }) => {
    const lamp = simulateDevice({ keepsOrder });
    lamp.usualDelivery = { arrivesAfter: 300, outcomeAfter: 300 };

    for (let percentage = 1; percentage <= 25; percentage++) {
      lamp.submit({ brightness: { percentage } });
      // A value comes every 200 ms but a message takes 300 ms, so the previous one is still in
      // flight at the next submit and the limit takes effect.
      await vi.advanceTimersByTimeAsync(200);
    }
    // The last value is submitted at 4800 ms and has 1000 ms to settle. On an ordered route it
    // needs at most 600: 300 for the message ahead of it and 300 of its own.
    await vi.advanceTimersByTimeAsync(800);

    expect(lamp.state()).toEqual({ brightness: { percentage: 25 } });
    expect(lamp.mostInFlight).toBe(mostInFlight);
  });
});

it('after a loss, only those values go through the cloud that no newer command has replaced', async () => {
  const lamp = simulateDevice();
  lamp.nextDeliveries = [isLost];

  lamp.submit({ mode: 'rgb', color: 'red', brightness: 5 });
  await vi.advanceTimersByTimeAsync(500);
  lamp.submit({ color: 'blue' });
  await untilNothingIsPending();

  // The remainder is worked out only when the first route has failed. By then `color` belongs to
  // the newer command, so "red" is left out and the two untouched values remain.
  expect(lamp.receivedThroughCloud).toEqual([{ mode: 'rgb', brightness: 5 }]);
  expect(lamp.state()).toEqual({ mode: 'rgb', color: 'blue', brightness: 5 });
});

// Such messages are never entered among the wanted values, so equal ones are not merged and none
// is retried.
it('commands that replace nothing, such as resets, are sent exactly once', async () => {
  const resetFilter = { action: 'reset', filter: true };
  const resetDevice = { type: 'factory_reset' };
  const purifier = simulateDevice();
  purifier.usualDelivery = arrivesAfterOneSecond;

  purifier.submit(resetFilter);
  purifier.submit(resetDevice);
  purifier.submit(resetFilter);
  await untilNothingIsPending();

  expect(purifier.received).toEqual([resetFilter, resetDevice, resetFilter]);
});

describe('if the answer to a command arrives after the next command was sent', () => {
  let lamp: ReturnType<typeof simulateDevice>;

  beforeEach(async () => {
    lamp = simulateDevice();
    lamp.usualDelivery = { arrivesAfter: 5, outcomeAfter: 1500 };
    lamp.submit({ status: 'on' });
    await vi.advanceTimersByTimeAsync(400);
    lamp.submit({ status: 'off' });
    // "on" leaves at 0 ms and is answered at 1500. "off" is submitted at 400, so its answer can't
    // come before 1900, and the clock now stands at 1600.
    await vi.advanceTimersByTimeAsync(1200); // "on" has been answered, "off" hasn't
  });

  it('the answer is shown without its stale value', () => {
    // Stale values are filtered out one by one, so an answer that held nothing else is still
    // shown, as an empty object.
    const answerWithoutStatus = {};
    expect(lamp.shownAnswers).toEqual([answerWithoutStatus]);
  });

  it('the state is requested once, after the next command has been answered as well', async () => {
    // Dropping the stale "on" has made `status` uncertain, but the request is held back while a
    // wanted value is pending and not yet late. A state fetched now could be taken for the result
    // of "off".
    expect(lamp.stateRequests).toBe(0);

    await untilNothingIsPending();

    expect(lamp.stateRequests).toBe(1);
    expect(lamp.shownAnswers.at(-1)).toEqual({ status: 'off' });
  });
});
