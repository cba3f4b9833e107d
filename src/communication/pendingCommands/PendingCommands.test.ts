import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { createRandom } from '../managers/testing/createRandom';
import type { DeviceMessage } from '../messages/deviceMessage';
import {
  acceptedSlowly,
  late,
  lost,
  lostUntilTimeout,
  onTime,
  type Passage,
  refused,
  simulateDevice,
} from './testing/simulateDevice';

const drive = { direction: 1 };
const stop = { cleaning: 'off' };
const clean = { cleaning: 'on' };
const dock = { workingmode: 9 };
const reset = { action: 'reset', filter: true };
const storeScene = { type: 'routine', action: 'put', id: '0', scene: '117' };
const startScene = { type: 'routine', action: 'start', id: '0' };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('a vacuum that is stopped after a short drive', () => {
  it('receives each command once on a good network', async () => {
    const vacuum = simulateDevice();

    vacuum.submit(drive);
    await vi.advanceTimersByTimeAsync(200);
    vacuum.submit(stop);
    await untilNothingIsPending();

    expect(vacuum.received).toEqual([drive, stop]);
  });

  // The stop is sent again whenever "drive" may have arrived after it.
  it.each<[string, { drive: Passage; stops: Passage[]; received: DeviceMessage[] }]>([
    ['"drive" is late', { drive: late, stops: [], received: [stop, drive, stop] }],
    ['"drive" is lost', { drive: lostUntilTimeout, stops: [], received: [stop, stop] }],
    ['it refuses a stop', { drive: onTime, stops: [refused], received: [drive, stop] }],
    ['a stop is lost', { drive: onTime, stops: [lostUntilTimeout], received: [drive, stop] }],
    [
      '"drive" is late and it refuses two stops',
      { drive: late, stops: [refused, refused], received: [drive, stop] },
    ],
    [
      'it accepts a stop before "drive" arrives, and refuses the next one',
      { drive: late, stops: [acceptedSlowly, refused], received: [stop, drive, stop] },
    ],
  ])('ends up stopped if %s', async (_, passages) => {
    const vacuum = simulateDevice();
    vacuum.nextPassages = [passages.drive, ...passages.stops];

    vacuum.submit(drive);
    await vi.advanceTimersByTimeAsync(200);
    vacuum.submit(stop);
    await untilNothingIsPending();

    expect(vacuum.received).toEqual(passages.received);
    expect(vacuum.receivedThroughCloud).toEqual([]);
  });
});

describe('a stop', () => {
  it.each([
    ['drive', drive],
    ['dock', dock],
    ['clean', clean],
  ])('is retried only until the next command: %s', async (_, nextCommand) => {
    const vacuum = simulateDevice();
    vacuum.usualPassage = refused;
    vacuum.submit(stop);
    await vi.advanceTimersByTimeAsync(2500);

    vacuum.usualPassage = onTime;
    vacuum.submit(nextCommand);
    await untilNothingIsPending();

    expect(vacuum.received).toEqual([nextCommand]);
  });

  it.each([
    ['is sent when the vacuum is back after 20 seconds', { secondsAway: 20, received: [stop] }],
    ['is no longer sent when the vacuum is back after 40 seconds', { secondsAway: 40, received: [] }],
  ])('%s', async (_, { secondsAway, received }) => {
    const vacuum = simulateDevice();
    vacuum.isReachable = false;
    vacuum.submit(stop);
    vacuum.submit(drive);
    vacuum.submit(stop);

    await vi.advanceTimersByTimeAsync(secondsAway * 1000);
    vacuum.isReachable = true;
    await untilNothingIsPending();

    expect(vacuum.received).toEqual(received);
  });

  it('is no longer retried after a command from another phone', async () => {
    const vacuum = simulateDevice();
    vacuum.usualPassage = refused;
    vacuum.submit(stop);
    await vi.advanceTimersByTimeAsync(1500);

    vacuum.pendingCommands.dropReplacedBy(clean);
    vacuum.usualPassage = onTime;
    await untilNothingIsPending();

    expect(vacuum.received).toEqual([]);
  });

  it('is still retried after another phone has only reported the vacuum’s state', async () => {
    const vacuum = simulateDevice();
    vacuum.nextPassages = [refused];
    vacuum.submit(stop);

    vacuum.pendingCommands.dropReplacedBy({ type: 'status', cleaning: 'off' });
    await untilNothingIsPending();

    expect(vacuum.received).toEqual([stop]);
  });
});

describe('dragging a slider for five seconds', () => {
  it.each([
    ['two messages in flight if they may overtake each other', { keepsOrder: false, mostInFlight: 2 }],
    ['one message in flight if they stay in order', { keepsOrder: true, mostInFlight: 1 }],
  ])('never has more than %s', async (_, { keepsOrder, mostInFlight }) => {
    const lamp = simulateDevice({ keepsOrder });
    lamp.usualPassage = { arrivesAfter: 300, outcomeAfter: 300 };

    for (let percentage = 1; percentage <= 25; percentage++) {
      lamp.submit({ brightness: { percentage } });
      await vi.advanceTimersByTimeAsync(200);
    }
    await vi.advanceTimersByTimeAsync(800);

    expect(lamp.state()).toEqual({ brightness: { percentage: 25 } });
    expect(lamp.mostInFlight).toBe(mostInFlight);
  });
});

it('sends only those parts of a lost command through the cloud that no newer command has replaced', async () => {
  const lamp = simulateDevice();
  lamp.nextPassages = [lostUntilTimeout];

  lamp.submit({ mode: 'rgb', color: 'red', brightness: 5 });
  await vi.advanceTimersByTimeAsync(500);
  lamp.submit({ color: 'blue' });
  await untilNothingIsPending();

  expect(lamp.receivedThroughCloud).toEqual([{ mode: 'rgb', brightness: 5 }]);
  expect(lamp.state()).toEqual({ mode: 'rgb', color: 'blue', brightness: 5 });
});

it('sends commands that replace nothing, such as resets, exactly once', async () => {
  const purifier = simulateDevice();
  purifier.usualPassage = late;

  purifier.submit(reset);
  purifier.submit({ type: 'factory_reset' });
  purifier.submit(reset);
  await untilNothingIsPending();

  expect(purifier.received).toEqual([reset, { type: 'factory_reset' }, reset]);
});

it('does not show a late answer to an earlier command, but requests the state', async () => {
  const lamp = simulateDevice();
  lamp.usualPassage = { arrivesAfter: 5, outcomeAfter: 1500 };

  lamp.submit({ status: 'on' });
  await vi.advanceTimersByTimeAsync(400);
  lamp.submit({ status: 'off' });
  await vi.advanceTimersByTimeAsync(1200);
  expect(lamp.shownAnswers).toEqual([{}]);
  // The last command is still being sent again.
  expect(lamp.stateRequests).toBe(0);

  await untilNothingIsPending();
  expect(lamp.stateRequests).toBe(1);
  expect(lamp.shownAnswers.at(-1)).toEqual({ status: 'off' });
});

describe('a scene that is replaced by a later command', () => {
  it('is overridden if it arrives after that command', async () => {
    const lamp = simulateDevice();
    lamp.nextPassages = [late];

    lamp.submit(storeScene);
    await vi.advanceTimersByTimeAsync(200);
    lamp.submit({ status: 'off' });
    await untilNothingIsPending();

    expect(lamp.received).toEqual([{ status: 'off' }, storeScene, { status: 'off' }]);
  });

  it('can no longer be started', () => {
    const lamp = simulateDevice();
    lamp.submit(storeScene);
    expect(lamp.pendingCommands.isOutdated(startScene)).toBe(false);

    lamp.submit({ status: 'off' });

    expect(lamp.pendingCommands.isOutdated(startScene)).toBe(true);
  });
});

describe('a scene that is lost at home', () => {
  it.each([
    ['a lamp has been given a new colour', ProductIds.E27_RGB, { color: 'blue' }],
    ['a purifier has been given a new fan speed', ProductIds.AIR_PUVRA, { p_level: 3 }],
  ])('is not sent through the cloud once %s', async (_, productId, newCommand) => {
    const device = simulateDevice({ productId });
    device.nextPassages = [lost];

    device.submit(storeScene);
    await vi.advanceTimersByTimeAsync(200);
    device.submit(newCommand);
    expect(device.pendingCommands.isOutdated(startScene)).toBe(true);
    await untilNothingIsPending();

    expect(device.receivedThroughCloud).toEqual([]);
  });

  it('is sent through the cloud to a purifier whose light has been given a new colour', async () => {
    const purifier = simulateDevice({ productId: ProductIds.AIR_PUVRA });
    purifier.nextPassages = [lost];

    purifier.submit(storeScene);
    await vi.advanceTimersByTimeAsync(200);
    purifier.submit({ color: 'blue' });
    // A purifier's scenes only control its fan.
    expect(purifier.pendingCommands.isOutdated(startScene)).toBe(false);
    await untilNothingIsPending();

    expect(purifier.receivedThroughCloud).toEqual([storeScene]);
  });
});

it('requests the state instead of sending a command from before the clock was set back', async () => {
  const lamp = simulateDevice();
  lamp.nextPassages = [lost];
  lamp.submit({ status: 'on' });

  const HOUR_MS = 3_600_000;
  vi.setSystemTime(Date.now() - HOUR_MS);
  await untilNothingIsPending();

  expect(lamp.received).toEqual([]);
  expect(lamp.stateRequests).toBe(1);
});

// Commands expire after 21 seconds, and stops after 30.
describe('a phone that has slept since a failed command', () => {
  it.each([
    ['a command that is still valid', { command: { status: 'on' }, passage: lost, secondsAsleep: 15 }],
    ['a stop that is still valid', { command: stop, passage: refused, secondsAsleep: 25 }],
  ])('sends %s', async (_, { command, passage, secondsAsleep }) => {
    const device = simulateDevice();
    device.nextPassages = [passage];
    device.submit(command);
    await vi.advanceTimersByTimeAsync(100);

    sleepPhone(secondsAsleep);
    await untilNothingIsPending();

    expect(device.received).toEqual([command]);
  });

  it.each([
    ['an expired command', { command: { status: 'on' }, passage: lost, secondsAsleep: 25 }],
    ['an expired stop', { command: stop, passage: refused, secondsAsleep: 35 }],
  ])('requests the state instead of sending %s', async (_, { command, passage, secondsAsleep }) => {
    const device = simulateDevice();
    device.nextPassages = [passage];
    device.submit(command);
    await vi.advanceTimersByTimeAsync(100);

    sleepPhone(secondsAsleep);
    device.stateRequests = 0;
    await untilNothingIsPending();

    expect(device.received).toEqual([]);
    expect(device.stateRequests).toBe(1);
  });

  it('does not send an expired reset', async () => {
    const purifier = simulateDevice();
    purifier.nextPassages = [lost];
    purifier.submit(reset);
    await vi.advanceTimersByTimeAsync(100);

    sleepPhone(25);
    await untilNothingIsPending();

    expect(purifier.received).toEqual([]);
  });

  it('sends a new command only once, even if an expired one fails afterwards', async () => {
    const lamp = simulateDevice();
    lamp.nextPassages = [lostUntilTimeout];
    lamp.submit({ status: 'on' });

    sleepPhone(60);
    lamp.submit({ status: 'off' });
    await untilNothingIsPending();

    expect(lamp.received).toEqual([{ status: 'off' }]);
  });

  it('does not start a scene that it stored before', async () => {
    const lamp = simulateDevice();
    lamp.submit(storeScene);
    await vi.advanceTimersByTimeAsync(100);
    expect(lamp.pendingCommands.isOutdated(startScene)).toBe(false);

    sleepPhone(25);

    expect(lamp.pendingCommands.isOutdated(startScene)).toBe(true);
  });
});

describe('whatever the network does', () => {
  const seeds = Array.from({ length: 60 }, (_, index) => index + 1);

  it.each(seeds)('the device ends up in the last requested state (seed %i)', async (seed) => {
    const random = createRandom(seed);
    const pick = <T>(choices: readonly T[]): T => choices[Math.floor(random() * choices.length)]!;
    const device = simulateDevice();
    const requested: DeviceMessage = {};

    for (let value = 0; value < 12; value++) {
      const arrivesAfter = pick([5, 50, 400, 2500, 9000]);
      const arrives = { arrivesAfter, outcomeAfter: arrivesAfter + pick([5, 600]) };
      const arrivesUnnoticed = { ...lostUntilTimeout, arrivesAfter };
      device.nextPassages.push(pick([arrives, lostUntilTimeout, arrivesUnnoticed]));
      const property = pick(['status', 'brightness', 'mode']);
      requested[property] = value;
      device.submit({ [property]: value });
      await vi.advanceTimersByTimeAsync(pick([0, 20, 200, 1500]));
    }
    await untilNothingIsPending();

    expect(device.state()).toEqual(requested);
  });
});

/** Waits until every command has arrived or expired, and every retry is over. */
async function untilNothingIsPending() {
  await vi.advanceTimersByTimeAsync(120_000);
}

/** The clock goes on while a phone sleeps, but no timer fires. */
function sleepPhone(seconds: number) {
  vi.setSystemTime(Date.now() + seconds * 1000);
}
