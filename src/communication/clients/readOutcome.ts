import { MessageType } from '../messages/commands';
import type { DeviceMessage } from '../messages/deviceMessage';
import type { DeliveryOutcome } from '../orders/route';

/** What the cloud says of a device that it cannot reach. */
const DEVICE_OFFLINE_MESSAGE = 'device is probably offline';

/** An answer that says "error" in its own way: a text, or a list with something in it. */
export const isErrorField = (error: unknown): boolean =>
  typeof error === 'string' || Array.isArray(error) ? error.length > 0 : false;

/** Devices and the cloud answer with records; everything else holds no state. */
export const isMessage = (answer: unknown): answer is DeviceMessage =>
  typeof answer === 'object' && answer !== null && !Array.isArray(answer);

/** Only this says that a device has answered a ping; the cloud has other words for one that has not. */
export const isPong = (answer: unknown): boolean => isMessage(answer) && answer.type === MessageType.PONG;

/** What became of a message, by the answer of the device or of the cloud for it. */
export function readOutcome(answer: unknown): DeliveryOutcome {
  if (!isMessage(answer)) return 'lost';
  const { msg, connected, type, error } = answer;
  if (msg === DEVICE_OFFLINE_MESSAGE || connected === false) return 'lost';
  return type === MessageType.ERROR || isErrorField(error) ? 'refused' : 'taken';
}
