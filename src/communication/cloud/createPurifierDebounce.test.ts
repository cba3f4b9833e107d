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

/*
 * Air purifiers send many reports, which reach the app late and in bursts. The app collects each burst, and shows it
 * two seconds after its last report.
 */

const PAUSE = 2_000;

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

const shownState = () => useDeviceStateStore.getState().deviceState.purifier;

/** Sends the purifier a command that stays on its way. */
function sendWithoutAnswer(command: DeviceState): void {
  const routeWithoutAnswer = { deliver: () => new Promise<never>(() => {}) };
  void pendingCommandsOf('purifier').submit(command, routeWithoutAnswer);
}

/** Makes the app believe that it has just sent the purifier a command. Only the time matters, not the values. */
const pretendToSendCommand = () => client.getLatestSendCommandTimeStamp.mockReturnValue(Date.now());

describe('the reports of an air purifier', () => {
  it('are shown together after a pause of two seconds', () => {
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

  it('are shown after four seconds if there is no pause', () => {
    report({ p_level: 1 });
    for (const dustLevel of [10, 20, 30]) {
      vi.advanceTimersByTime(1_000);
      report({ aqi_num: dustLevel });
    }

    vi.advanceTimersByTime(999);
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

  it('do not replace a value for which a command is still on its way', () => {
    report({ p_level: 1, child_lock: 1 });
    vi.advanceTimersByTime(PAUSE - 500);
    sendWithoutAnswer({ p_level: 4 });
    vi.advanceTimersByTime(500);

    expect(shownState()).toEqual({ child_lock: 1 });
  });
});

describe('reports that begin a second after a command, or later,', () => {
  beforeEach(() => {
    pretendToSendCommand();
    vi.advanceTimersByTime(1_000);
  });

  it('are shown without a request for the state', () => {
    report({ child_lock: 1 });
    vi.advanceTimersByTime(PAUSE);

    expect(shownState()).toEqual({ child_lock: 1 });
    expect(client.request).not.toHaveBeenCalled();
  });

  it('are shown even if the phone’s clock has been set back since the command', () => {
    const HOUR = 3_600_000;
    vi.setSystemTime(Date.now() - HOUR); // so the command seems to lie in the future
    report({ child_lock: 1 });
    vi.advanceTimersByTime(PAUSE);

    expect(shownState()).toEqual({ child_lock: 1 });
    expect(client.request).not.toHaveBeenCalled();
  });
});

// Reports that arrive together with a command may be older than the command, and would undo it on the screen.
describe('if a command is sent while reports arrive', () => {
  const COMMAND_AT = 1_000; // after the first report

  it.each([
    ['no further report follows', { delaysAfterCommand: [] }],
    ['another report follows', { delaysAfterCommand: [1_500] }],
    ['reports follow every second', { delaysAfterCommand: [0, 1_000, 2_000] }],
  ])(
    'the state is requested three seconds after the command, and no report is shown (%s)',
    (_, { delaysAfterCommand }) => {
      report({ p_level: 1 });
      for (const delay of delaysAfterCommand) setTimeout(() => report({ aqi_num: 10 }), COMMAND_AT + delay);
      vi.advanceTimersByTime(COMMAND_AT);
      pretendToSendCommand();

      vi.advanceTimersByTime(2_999);
      expect(client.request).not.toHaveBeenCalled();

      vi.advanceTimersByTime(1);
      expect(client.request).toHaveBeenCalledOnce();

      vi.advanceTimersByTime(10_000);
      expect(shownState()).toBeUndefined();
    },
  );

  it('later reports are shown again', () => {
    report({ p_level: 1 });
    pretendToSendCommand();
    vi.advanceTimersByTime(10_000);
    expect(client.request).toHaveBeenCalledOnce();

    report({ p_level: 4 });
    vi.advanceTimersByTime(PAUSE);

    expect(shownState()).toEqual({ p_level: 4 });
    expect(client.request).toHaveBeenCalledOnce();
  });
});
