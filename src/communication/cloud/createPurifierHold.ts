import { ageOf } from '#/core/time';
import { applyClientEvent } from '../connections/applyClientEvent';
import { useConnectionStore } from '../connections/connectionStore';
import { ordersOf } from '../connections/ordersOf';
import type { DeviceState } from '../messages/deviceState';

const QUIET_MS = 2_000;
/** One that tells of its air every second is never quiet. */
const LONGEST_MS = 4_000;
/** How long the cloud may still tell of the time before a command. */
const COMMAND_MS = 3_000;
/** How long it mostly does. */
const LAG_MS = 1_000;

interface HeldState {
  state: DeviceState;
  /** When the first of these reports came. */
  since: number;
  timer: ReturnType<typeof setTimeout>;
}

/**
 * Air purifiers report in bursts, and slowly: a burst becomes one change of the live state, and
 * none while an older report could undo what the user has just set.
 */
export function createPurifierHold() {
  const held = new Map<string, HeldState>();

  function hold(localDeviceId: string, state: DeviceState, since: number, time: number): void {
    clearTimeout(held.get(localDeviceId)?.timer);
    const timer = setTimeout(() => endBurst(localDeviceId, state, since), time);
    held.set(localDeviceId, { state, since, timer });
  }

  function endBurst(localDeviceId: string, state: DeviceState, since: number): void {
    const client = useConnectionStore.getState().getConnection(localDeviceId)?.client;
    const sentAt = client?.getLatestSendCommandTimeStamp() ?? 0;
    const wait = COMMAND_MS - ageOf(sentAt);
    held.delete(localDeviceId);
    if (wait > 0) hold(localDeviceId, state, since, wait);
    // Some of it may be older than the command: only the device knows.
    else if (ageOf(since) + LAG_MS > ageOf(sentAt)) void client?.request();
    else {
      const news = ordersOf(localDeviceId).getNews(state);
      // The device or its owner may have left meanwhile.
      applyClientEvent({ type: 'update_device_state', payload: { localDeviceId, state: news } });
    }
  }

  return (localDeviceId: string, update: DeviceState): void => {
    const { state, since = Date.now() } = held.get(localDeviceId) ?? {};
    const time = Math.min(QUIET_MS, LONGEST_MS - ageOf(since));
    hold(localDeviceId, { ...state, ...update }, since, time);
  };
}
