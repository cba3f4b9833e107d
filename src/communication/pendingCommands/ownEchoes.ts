import { isDeepEqual } from '#/core/isDeepEqual';
import { ageOf } from '#/core/time';
import { connectionTimeouts } from '../connectionTimeouts';
import type { DeviceState } from '../messages/deviceState';

interface SentState {
  readonly deviceId: string;
  readonly state: DeviceState;
  readonly at: number;
}

/**
 * The states that this phone has recently sent to the account's other phones, oldest first. Some clouds send them back
 * to this phone as well, without naming the sender.
 */
let sentStates: SentState[] = [];

/**
 * Whether the echo of a sent state could still cancel a pending command. Commands that stop a device stay pending the
 * longest, so their lifetime is the limit.
 */
const isRecent = ({ at }: SentState): boolean => ageOf(at) < connectionTimeouts.stopLifetime;

export function expectOwnEcho(deviceId: string, state: DeviceState): void {
  if (sentStates[0] && !isRecent(sentStates[0])) sentStates = sentStates.filter(isRecent);
  sentStates.push({ deviceId, state, at: Date.now() });
}

/**
 * Whether a message is only an echo of one that this phone has sent. Returns true only once for each sent message,
 * because each is echoed only once.
 */
export function takeOwnEcho(deviceId: string, state: DeviceState): boolean {
  const isSame = (sent: SentState) =>
    isRecent(sent) && sent.deviceId === deviceId && isDeepEqual(sent.state, state);
  const place = sentStates.findIndex(isSame);
  if (place >= 0) sentStates.splice(place, 1);
  return place >= 0;
}
