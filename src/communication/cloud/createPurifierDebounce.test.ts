import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createAirPurifier } from '#/devices/testing/records';
import { useConnectionStore } from '../connections/connectionStore';
import { useDeviceStateStore } from '../connections/deviceStateStore';
import { pendingCommandsOf } from '../connections/pendingCommandsOf';
import type { DeviceState } from '../messages/deviceState';
import { createPurifierDebounce } from './createPurifierDebounce';
import { connectDevice } from './testing/connectDevice';

/*
 * Air purifiers send many reports, which reach the app late and in bursts. The app collects each burst, and shows it
 * two seconds after its last report, but no later than four seconds after the first.
 *
 * The reports contain the fan speed (`p_level`), the air quality (`aqi_num`) and the child lock.
 */

const purifier = createAirPurifier('purifier');
let client: ReturnType<typeof connectDevice>;
/** Simulates a report of the purifier. */
let report: (values: DeviceState) => void;

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([devicesSlice]);
  dispatch(deviceActions.addDevice(purifier));
  useDeviceStateStore.getState().resetAllState();
  client = connectDevice(purifier, 'cloud');
  const holdPurifierState = createPurifierDebounce();
  report = (values) => holdPurifierState('purifier', values);
});
afterEach(() => {
  useConnectionStore.getState().setAllConnections({}); // also discards pending commands
  vi.useRealTimers();
});

const shownState = () => useDeviceStateStore.getState().deviceState.purifier;
const showFanSpeed = (p_level: number) =>
  useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'purifier', state: { p_level } });

/** Sends a command that reaches the purifier at once. The app shows the new speed immediately. */
function setFanSpeed(speed: number): void {
  showFanSpeed(speed);
  client.getLatestSendCommandTimeStamp.mockReturnValue(Date.now());
}

describe('the reports of an air purifier', () => {
  it('are shown together after a pause of two seconds', () => {
    report({ p_level: 1 });
    vi.advanceTimersByTime(500);
    report({ p_level: 2, child_lock: 1 });
    vi.advanceTimersByTime(500);
    report({ p_level: 3 });

    vi.advanceTimersByTime(1_999);
    expect(shownState()).toBeUndefined();

    vi.advanceTimersByTime(1);
    expect(shownState()).toEqual({ p_level: 3, child_lock: 1 });
  });

  it('are shown four seconds after the first one if there is no pause', () => {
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
    report({ p_level: 1 });
    dispatch(deviceActions.resetDeviceList()); // as a logout does
    vi.advanceTimersByTime(10_000);

    expect(shownState()).toBeUndefined();
  });

  it('do not undo a command that is still on its way, but their other values are shown', () => {
    report({ p_level: 1, child_lock: 1 });
    vi.advanceTimersByTime(1_000);
    showFanSpeed(3);
    void pendingCommandsOf('purifier').submit({ p_level: 3 }, { deliver: () => new Promise(() => {}) });

    vi.advanceTimersByTime(1_000);

    expect(shownState()).toEqual({ p_level: 3, child_lock: 1 });
  });
});

describe('a report that arrives after the user has set the fan', () => {
  const HOUR = 3_600_000;

  it.each([
    ['is shown, because it is newer than the user’s command', { clockChange: 0 }],
    ['is shown even if the phone’s clock is set back in the meantime', { clockChange: -HOUR }],
  ])('%s', (_, { clockChange }) => {
    setFanSpeed(3);
    vi.advanceTimersByTime(1_000);
    vi.setSystemTime(Date.now() + clockChange);

    report({ p_level: 2 });
    vi.advanceTimersByTime(10_000);

    expect(shownState()).toEqual({ p_level: 2 });
    expect(client.request).not.toHaveBeenCalled();
  });
});

// The collected report is older than the user's change, so it would bring back the old speed.
describe('if the user sets the fan while the app is still collecting reports,', () => {
  beforeEach(() => {
    report({ p_level: 1 });
    vi.advanceTimersByTime(1_000);
    setFanSpeed(3);
  });

  it('the collected report is not shown', () => {
    vi.advanceTimersByTime(10_000);

    expect(shownState()).toEqual({ p_level: 3 });
  });

  it('the app requests the purifier’s current state three seconds later', () => {
    vi.advanceTimersByTime(2_900);
    expect(client.request).not.toHaveBeenCalled();

    vi.advanceTimersByTime(100);
    expect(client.request).toHaveBeenCalledOnce();
  });

  it('a later report is collected together with the first one, so it is not shown either', () => {
    vi.advanceTimersByTime(2_000);
    report({ p_level: 1 });
    vi.advanceTimersByTime(1_000);
    expect(client.request).toHaveBeenCalledOnce();

    vi.advanceTimersByTime(10_000);
    expect(shownState()).toEqual({ p_level: 3 });
  });

  it('a report that arrives after the request is shown', () => {
    vi.advanceTimersByTime(3_000);
    expect(client.request).toHaveBeenCalledOnce();

    report({ p_level: 2 });
    vi.advanceTimersByTime(10_000);

    expect(shownState()).toEqual({ p_level: 2 });
    expect(client.request).toHaveBeenCalledOnce(); // not again
  });
});
