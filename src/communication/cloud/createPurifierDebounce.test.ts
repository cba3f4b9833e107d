import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { dispatch } from '#/core/store/storeAccess';
import { deviceActions } from '#/devices/devicesSlice';
import { startPurifier } from './testing/startPurifier';

/*
 * Air purifiers send many reports, which reach the app late and in bursts. The app collects each burst, and shows it
 * two seconds after its last report, but no later than four seconds after the first.
 *
 * The reports contain the fan speed (`p_level`), the air quality (`aqi_num`) and the child lock.
 */

const PAUSE = 2_000;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('the reports of an air purifier', () => {
  it('are shown together after a pause of two seconds', () => {
    const { report, shownState } = startPurifier();
    report({ p_level: 1 });
    vi.advanceTimersByTime(500);
    report({ p_level: 2, child_lock: 1 });
    vi.advanceTimersByTime(500);
    report({ p_level: 3 });

    vi.advanceTimersByTime(PAUSE - 1);
    expect(shownState()).toBeUndefined();

    vi.advanceTimersByTime(1);
    expect(shownState()).toEqual({ p_level: 3, child_lock: 1 });
  });

  it('are shown four seconds after the first one if there is no pause', () => {
    const { report, shownState } = startPurifier();
    report({ p_level: 1 });
    for (const airQuality of [10, 20, 30]) {
      vi.advanceTimersByTime(1_000);
      report({ aqi_num: airQuality });
    }

    vi.advanceTimersByTime(999); // 3,999 ms after the first report
    expect(shownState()).toBeUndefined();

    vi.advanceTimersByTime(1);
    expect(shownState()).toEqual({ p_level: 1, aqi_num: 30 });
  });

  it('are dropped after a logout', () => {
    const { report, shownState } = startPurifier();
    report({ p_level: 1 });
    dispatch(deviceActions.resetDeviceList()); // as a logout does
    vi.advanceTimersByTime(10_000);

    expect(shownState()).toBeUndefined();
  });
});
