import { canBecomeText } from '#/core/canBecomeText';
import { logger } from '#/core/logging/logger';
import type { DeviceState } from '../messages/deviceState';

/** Returns a reported state without the values that would crash every screen that shows them. */
export function readDeviceState(localDeviceId: string, state: DeviceState): DeviceState {
  const odd = Object.keys(state).filter((messageKey) => !canBecomeText(state[messageKey]));
  if (odd.length === 0) return state;
  logger.warn('readDeviceState', localDeviceId, 'ignored invalid values of', ...odd);
  return Object.fromEntries(Object.entries(state).filter(([messageKey]) => !odd.includes(messageKey)));
}
