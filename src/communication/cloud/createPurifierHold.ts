import { ageOf } from '#/core/time';
import { applyClientEvent } from '../connections/applyClientEvent';
import { useConnectionStore } from '../connections/connectionStore';
import type { DeviceState } from '../messages/deviceState';

const QUIET_MS = 2_000;
/** How long the cloud may still tell of the time before a command. */
const COMMAND_MS = 3_000;

interface HeldState {
  state: DeviceState;
  timer: ReturnType<typeof setTimeout>;
}

/**
 * Air purifiers report in bursts, and slowly: a burst becomes one change of the live state, and
 * none while an older report could undo what the user has just set.
 */
export function createPurifierHold() {
  const held = new Map<string, HeldState>();

  const clientOf = (localDeviceId: string) =>
    useConnectionStore.getState().getConnection(localDeviceId)?.client;

  /** Milliseconds until reports can be trusted again. */
  function commandRunsFor(localDeviceId: string): number {
    const sentAt = clientOf(localDeviceId)?.getLatestSendCommandTimeStamp() ?? 0;
    return sentAt ? Math.max(0, COMMAND_MS - ageOf(sentAt)) : 0;
  }

  function hold(localDeviceId: string, state: DeviceState, time: number, then: (id: string) => void): void {
    clearTimeout(held.get(localDeviceId)?.timer);
    held.set(localDeviceId, { state, timer: setTimeout(() => then(localDeviceId), time) });
  }

  function endBurst(localDeviceId: string): void {
    const state = held.get(localDeviceId)?.state ?? {};
    const wait = commandRunsFor(localDeviceId);
    if (wait > 0) {
      hold(localDeviceId, state, wait, askAgain);
    } else {
      held.delete(localDeviceId);
      // The device or its owner may have left meanwhile.
      applyClientEvent({ type: 'update_device_state', payload: { localDeviceId, state } });
    }
  }

  /** No report has followed the command, and the held one may be older: only the device knows. */
  function askAgain(localDeviceId: string): void {
    const client = clientOf(localDeviceId);
    if (client && commandRunsFor(localDeviceId) === 0) {
      held.delete(localDeviceId);
      void client.request();
    } else {
      endBurst(localDeviceId);
    }
  }

  return (localDeviceId: string, update: DeviceState): void =>
    hold(localDeviceId, { ...held.get(localDeviceId)?.state, ...update }, QUIET_MS, endBurst);
}
