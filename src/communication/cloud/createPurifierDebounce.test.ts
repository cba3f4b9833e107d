import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createAirPurifier } from '#/devices/testing/deviceRecords';
import { useConnectionStore } from '../connections/connectionStore';
import { useDeviceStateStore } from '../connections/deviceStateStore';
import { pendingCommandsOf } from '../connections/pendingCommandsOf';
import type { DeviceState } from '../messages/deviceState';
import { createPurifierDebounce } from './createPurifierDebounce';
import { connectDevice } from './testing/connectDevice';

let client: ReturnType<typeof connectDevice>;
/** Simulates a report of the purifier. */
let report: (values: DeviceState) => void;
beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([devicesSlice]);
  const purifier = createAirPurifier('purifier');
  dispatch(deviceActions.addDevice(purifier));
  client = connectDevice(purifier, 'cloud');
  const debounce = createPurifierDebounce();
  report = (values) => debounce('purifier', values);
});
afterEach(() => {
  useConnectionStore.getState().setAllConnections({});
  useDeviceStateStore.getState().resetAllState();
  vi.useRealTimers();
});

describe('the reports of an air purifier', () => {
  it('are shown together after a pause of two seconds', () => {
    report({ p_level: 1 });
    vi.advanceTimersByTime(500);
    report({ p_level: 2, child_lock: 1 });
    vi.advanceTimersByTime(500);
    report({ p_level: 3 });

    vi.advanceTimersByTime(1999);
    expect(shownState()).toBeUndefined();
    vi.advanceTimersByTime(1);
    expect(shownState()).toEqual({ p_level: 3, child_lock: 1 });
  });

  it('are shown after four seconds if there is no pause', () => {
    report({ p_level: 1 });
    vi.advanceTimersByTime(1000);
    report({ aqi_num: 10 });
    vi.advanceTimersByTime(1000);
    report({ aqi_num: 20 });
    vi.advanceTimersByTime(1000);
    report({ aqi_num: 30 });

    vi.advanceTimersByTime(999);
    expect(shownState()).toBeUndefined();
    vi.advanceTimersByTime(1);
    expect(shownState()).toEqual({ p_level: 1, aqi_num: 30 });
  });

  it('are dropped after a logout', () => {
    report({ p_level: 1 });
    dispatch(deviceActions.resetDeviceList());
    vi.advanceTimersByTime(10_000);

    expect(shownState()).toBeUndefined();
  });

  it('do not replace a value that is still being sent', () => {
    report({ p_level: 1, child_lock: 1 });
    vi.advanceTimersByTime(1500);
    const neverDelivered = new Promise<never>(() => {});
    void pendingCommandsOf('purifier').submit({ p_level: 4 }, { deliver: () => neverDelivered });
    vi.advanceTimersByTime(500);

    expect(shownState()).toEqual({ child_lock: 1 });
  });
});

describe('reports that follow a command', () => {
  beforeEach(() => {
    noteCommand();
    vi.advanceTimersByTime(1500);
  });

  it('are shown without a request for the state', () => {
    report({ child_lock: 1 });
    vi.advanceTimersByTime(2000);

    expect(shownState()).toEqual({ child_lock: 1 });
    expect(client.request).not.toHaveBeenCalled();
  });

  it('are shown even if the phone’s clock has been set back since', () => {
    const HOUR_MS = 3_600_000;
    vi.setSystemTime(Date.now() - HOUR_MS);
    report({ child_lock: 1 });
    vi.advanceTimersByTime(2000);

    expect(shownState()).toEqual({ child_lock: 1 });
    expect(client.request).not.toHaveBeenCalled();
  });
});

describe('if a command is sent while reports arrive', () => {
  it.each([
    ['one report', { laterReportsAt: [] }],
    ['two reports', { laterReportsAt: [2500] }],
    ['many reports', { laterReportsAt: [1000, 2000, 3000] }],
  ])(
    'the state is requested three seconds after the command, instead of showing %s',
    (_, { laterReportsAt }) => {
      report({ p_level: 1 });
      for (const time of laterReportsAt) setTimeout(() => report({ aqi_num: 10 }), time);
      vi.advanceTimersByTime(1000);
      noteCommand();

      vi.advanceTimersByTime(2999);
      expect(client.request).not.toHaveBeenCalled();
      vi.advanceTimersByTime(1);
      expect(client.request).toHaveBeenCalledOnce();
      vi.advanceTimersByTime(10_000);
      expect(shownState()).toBeUndefined();
    },
  );

  it('the next reports are shown again', () => {
    report({ p_level: 1 });
    noteCommand();
    vi.advanceTimersByTime(10_000);
    expect(client.request).toHaveBeenCalledOnce();

    report({ p_level: 4 });
    vi.advanceTimersByTime(2000);

    expect(shownState()).toEqual({ p_level: 4 });
    expect(client.request).toHaveBeenCalledOnce();
  });
});

/** Makes this moment the time of the user's latest command. */
function noteCommand() {
  client.getLatestSendCommandTimeStamp.mockReturnValue(Date.now());
}

function shownState() {
  return useDeviceStateStore.getState().deviceState.purifier;
}
