import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { pendingCommandsOf } from '../connections/pendingCommandsOf';
import { startPurifier } from './testing/startPurifier';

// A report from before a command contains the old state, which must not replace what the user has just set.

let purifier: ReturnType<typeof startPurifier>;
beforeEach(() => {
  vi.useFakeTimers();
  purifier = startPurifier();
});
afterEach(() => void vi.useRealTimers());

/** The app shows a report two seconds after its arrival. */
const waitUntilReportIsShown = () => vi.advanceTimersByTime(2_000);

it('reports do not replace a value for which a command is still on its way', () => {
  const routeWithoutAnswer = { deliver: () => new Promise<never>(() => {}) };
  purifier.report({ p_level: 1, child_lock: 1 }); // the fan speed and the child lock
  vi.advanceTimersByTime(1_000);
  void pendingCommandsOf('purifier').submit({ p_level: 4 }, routeWithoutAnswer);
  vi.advanceTimersByTime(1_000); // the report is shown now

  expect(purifier.shownState()).toEqual({ child_lock: 1 });
});

describe('a report that arrives a second after a command', () => {
  beforeEach(() => {
    purifier.sendCommand();
    vi.advanceTimersByTime(1_000);
  });

  it('is shown', () => {
    purifier.report({ child_lock: 1 });
    waitUntilReportIsShown();

    expect(purifier.shownState()).toEqual({ child_lock: 1 });
    expect(purifier.client.request).not.toHaveBeenCalled();
  });

  it('is shown even if the phone’s clock has been set back', () => {
    const HOUR = 3_600_000;
    vi.setSystemTime(Date.now() - HOUR); // so the command seems to lie in the future

    purifier.report({ child_lock: 1 });
    waitUntilReportIsShown();

    expect(purifier.shownState()).toEqual({ child_lock: 1 });
    expect(purifier.client.request).not.toHaveBeenCalled();
  });
});

describe('if a report arrives before a command, the app', () => {
  beforeEach(() => {
    purifier.report({ child_lock: 1 });
    vi.advanceTimersByTime(1_000);
    purifier.sendCommand();
  });

  it.each([
    ['no further report', { timesAfterCommand: [] }],
    ['one further report', { timesAfterCommand: [1_500] }],
    ['three further reports', { timesAfterCommand: [500, 1_500, 2_500] }],
  ])('drops it, and requests the state three seconds after the command (%s)', (_, { timesAfterCommand }) => {
    for (const time of timesAfterCommand) setTimeout(() => purifier.report({ child_lock: 1 }), time);

    vi.advanceTimersByTime(2_999);
    expect(purifier.client.request).not.toHaveBeenCalled();

    vi.advanceTimersByTime(1);
    expect(purifier.client.request).toHaveBeenCalledOnce();

    vi.runAllTimers();
    expect(purifier.shownState()).toBeUndefined();
  });

  it('shows the next report after it has requested the state', () => {
    vi.runAllTimers();
    expect(purifier.client.request).toHaveBeenCalledOnce();

    purifier.report({ child_lock: 0 });
    waitUntilReportIsShown();

    expect(purifier.shownState()).toEqual({ child_lock: 0 });
    expect(purifier.client.request).toHaveBeenCalledOnce(); // not again
  });
});
