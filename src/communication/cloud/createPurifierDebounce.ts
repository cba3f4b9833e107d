import { ageOf } from '#/core/time';
import { applyClientEvent } from '../connections/applyClientEvent';
import { useConnectionStore } from '../connections/connectionStore';
import { pendingCommandsOf } from '../connections/pendingCommandsOf';
import type { DeviceState } from '../messages/deviceState';

const QUIET_MS = 2_000;
/** The longest time to collect reports. A purifier that reports its air quality every second never pauses. */
const LONGEST_MS = 4_000;
/** The longest time after a command for which the cloud may still report the old state. */
const MAX_LAG_MS = 3_000;
/** How long it usually takes after a command until the cloud no longer reports the old state. */
const USUAL_LAG_MS = 1_000;

interface HeldState {
  state: DeviceState;
  /** When the first report of the burst arrived. */
  since: number;
  timer: ReturnType<typeof setTimeout>;
}

/**
 * Combines the reports of air purifiers, which arrive late and in bursts. Each burst becomes one update of the device's
 * state. There is no update while an older report could undo what the user has just set.
 */
export function createPurifierDebounce() {
  const held = new Map<string, HeldState>();

  function hold(localDeviceId: string, state: DeviceState, since: number, time: number): void {
    clearTimeout(held.get(localDeviceId)?.timer);
    const timer = setTimeout(() => endBurst(localDeviceId, state, since), time);
    held.set(localDeviceId, { state, since, timer });
  }

  function endBurst(localDeviceId: string, state: DeviceState, since: number): void {
    const client = useConnectionStore.getState().getConnection(localDeviceId)?.client;
    const sentAt = client?.getLatestSendCommandTimeStamp() ?? 0;
    const wait = MAX_LAG_MS - ageOf(sentAt);
    held.delete(localDeviceId);
    if (wait > 0) hold(localDeviceId, state, since, wait);
    // Some of the reports may be older than the user's last command, so the device's current state is requested
    // instead.
    else if (ageOf(since) + USUAL_LAG_MS > ageOf(sentAt)) void client?.request();
    else {
      const news = pendingCommandsOf(localDeviceId).dropStaleValues(state);
      // This does nothing if the device was removed or the user has logged out in the meantime.
      applyClientEvent({ type: 'update_device_state', payload: { localDeviceId, state: news } });
    }
  }

  return (localDeviceId: string, update: DeviceState): void => {
    const { state, since = Date.now() } = held.get(localDeviceId) ?? {};
    const time = Math.min(QUIET_MS, LONGEST_MS - ageOf(since));
    hold(localDeviceId, { ...state, ...update }, since, time);
  };
}
