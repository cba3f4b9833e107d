import { canBecomeText } from '#/core/canBecomeText';
import { logger } from '#/core/logging/logger';
import type { DeviceState } from '../messages/deviceState';

/** What somebody says of a device, less the values over which every screen that shows them would fail. */
export function readDeviceState(localDeviceId: string, state: DeviceState): DeviceState {
  const odd = Object.keys(state).filter((messageKey) => !canBecomeText(state[messageKey]));
  if (odd.length === 0) return state;
  logger.warn('readDeviceState', localDeviceId, 'left out', ...odd);
  return Object.fromEntries(Object.entries(state).filter(([messageKey]) => !odd.includes(messageKey)));
}
