import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { pendingCommandsOf } from '../connections/pendingCommandsOf';
import { startPurifier } from './testing/startPurifier';

/*
 * The reports of an air purifier reach the app late and in bursts. The app shows a burst when no report has followed for
 * two seconds. Shortly after a command, the cloud may still report the old state, which would undo the command on the
 * screen.
 *
 * The reports contain the fan speed (`p_level`), the air quality (`aqi_num`) and the child lock.
 */

const PAUSE = 2_000;

let purifier: ReturnType<typeof startPurifier>;
beforeEach(() => {
  vi.useFakeTimers();
  purifier = startPurifier();
});
afterEach(() => void vi.useRealTimers());

/** Simulates a command that the purifier has answered, so it is no longer pending. The app still knows its time. */
const sendAnsweredCommand = () => purifier.client.getLatestSendCommandTimeStamp.mockReturnValue(Date.now());

it('reports do not replace a value for which a command is still on its way', () => {
  const routeWithoutAnswer = { deliver: () => new Promise<never>(() => {}) };

  purifier.report({ p_level: 1, child_lock: 1 });
  vi.advanceTimersByTime(1_500);
  void pendingCommandsOf('purifier').submit({ p_level: 4 }, routeWithoutAnswer);
  vi.advanceTimersByTime(500); // until the two seconds are over

  expect(purifier.shownState()).toEqual({ child_lock: 1 });
});

// The cloud usually knows the new state after a second, so the app trusts a burst that begins then.
describe('reports that begin a second after a command', () => {
  beforeEach(() => {
    sendAnsweredCommand();
    vi.advanceTimersByTime(1_000);
  });

  it('are shown without a request for the state', () => {
    purifier.report({ child_lock: 1 });
    vi.advanceTimersByTime(PAUSE);

    expect(purifier.shownState()).toEqual({ child_lock: 1 });
    expect(purifier.client.request).not.toHaveBeenCalled();
  });

  it('are shown even if the phone’s clock has been set back since the command', () => {
    const HOUR = 3_600_000;
    vi.setSystemTime(Date.now() - HOUR); // so the command seems to lie in the future
    purifier.report({ child_lock: 1 });
    vi.advanceTimersByTime(PAUSE);

    expect(purifier.shownState()).toEqual({ child_lock: 1 });
    expect(purifier.client.request).not.toHaveBeenCalled();
  });
});

// A burst that began before the command may contain the old state. So the app drops the whole burst, and requests the
// state three seconds after the command, when the cloud certainly knows the new one.
describe('if a command is sent while reports arrive', () => {
  // All times are in milliseconds after the first report. The state is requested at 4,000.
  const COMMAND_AT = 1_000;

  it.each([
    ['no further report follows', { laterReportsAt: [] }],
    ['another report follows the command', { laterReportsAt: [2_500] }],
    ['reports arrive before and after the command', { laterReportsAt: [500, 1_500, 2_500, 3_500] }],
  ])(
    'the state is requested three seconds after the command, and no report is shown (%s)',
    (_, { laterReportsAt }) => {
      purifier.report({ p_level: 1 });
      for (const time of laterReportsAt) setTimeout(() => purifier.report({ aqi_num: 10 }), time);
      vi.advanceTimersByTime(COMMAND_AT);
      sendAnsweredCommand();

      vi.advanceTimersByTime(2_999);
      expect(purifier.client.request).not.toHaveBeenCalled();

      vi.advanceTimersByTime(1);
      expect(purifier.client.request).toHaveBeenCalledOnce();

      vi.advanceTimersByTime(10_000);
      expect(purifier.shownState()).toBeUndefined();
    },
  );

  it('reports that follow the request for the state are shown again', () => {
    purifier.report({ p_level: 1 });
    sendAnsweredCommand();
    vi.advanceTimersByTime(10_000);
    expect(purifier.client.request).toHaveBeenCalledOnce();

    purifier.report({ p_level: 4 });
    vi.advanceTimersByTime(PAUSE);

    expect(purifier.shownState()).toEqual({ p_level: 4 });
    expect(purifier.client.request).toHaveBeenCalledOnce();
  });
});
