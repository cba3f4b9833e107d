import { MessageType } from '../messages/commands';
import type { DeviceMessage } from '../messages/deviceMessage';
import type { DeliveryOutcome } from '../pendingCommands/route';

/** The cloud's message about a device that it can't reach. */
const DEVICE_OFFLINE_MESSAGE = 'device is probably offline';

/** Whether an error field contains an error: a text or a list that isn't empty. */
export const isErrorField = (error: unknown): boolean =>
  typeof error === 'string' || Array.isArray(error) ? error.length > 0 : false;

/** Whether an answer is an object. No other answer contains a state. */
export const isMessage = (answer: unknown): answer is DeviceMessage =>
  typeof answer === 'object' && answer !== null && !Array.isArray(answer);

/** Whether a device has answered a ping. If it hasn't, the cloud still returns an answer, but a different one. */
export const isPong = (answer: unknown): boolean => isMessage(answer) && answer.type === MessageType.PONG;

export function readOutcome(answer: unknown): DeliveryOutcome {
  if (!isMessage(answer)) return 'lost';
  const { msg, connected, type, error } = answer;
  if (msg === DEVICE_OFFLINE_MESSAGE || connected === false) return 'lost';
  return type === MessageType.ERROR || isErrorField(error) ? 'refused' : 'taken';
}
