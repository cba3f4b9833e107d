import { onTestFinished, vi } from 'vitest';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { pendingCommandsOf } from '../../connections/pendingCommandsOf';
import { startPurifier } from './startPurifier';

interface PurifierState {
  /** The speed of the fan, from 1 to 3. */
  fan?: number;
  isLocked?: boolean;
}

/** Starts an app that shows an air purifier, and in which the user changes the fan. */
export function startAppWithPurifier() {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const purifier = startPurifier();
  const { client } = purifier;

  /** The app shows a new speed before the purifier has answered. */
  function setFan(fan: number) {
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'purifier', state: { p_level: fan } });
  }

  return {
    seconds: (count: number) => vi.advanceTimersByTimeAsync(count * 1000),
    phoneIsSetBackByAnHour: () => void vi.setSystemTime(Date.now() - 3_600_000),

    /** The purifier gets the command and answers it at once. */
    userSetsFan(fan: number) {
      setFan(fan);
      client.getLatestSendCommandTimeStamp.mockReturnValue(Date.now());
    },
    /** The command stays on its way to the purifier. */
    userSetsFanOverSlowNetwork(fan: number) {
      setFan(fan);
      void pendingCommandsOf('purifier').submit({ p_level: fan }, { deliver: () => new Promise(() => {}) });
    },
    purifierReports({ fan, isLocked }: PurifierState) {
      const lock = isLocked === undefined ? {} : { child_lock: Number(isLocked) };
      purifier.report({ ...(fan && { p_level: fan }), ...lock });
    },

    /** Returns the complete state that the app shows. */
    shownState(): PurifierState {
      const { p_level, child_lock, ...others } = purifier.shownState() ?? {};
      if (Object.keys(others).length > 0) throw new Error(`Unexpected state: ${JSON.stringify(others)}`);
      return { fan: p_level as number, isLocked: child_lock === undefined ? undefined : child_lock === 1 };
    },
    /** Returns how often the app has asked the purifier for its state. */
    questionsToPurifier: () => client.request.mock.calls.length,
  };
}
