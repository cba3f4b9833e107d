/*
 * Sends one command to many devices in parallel and gathers a result for each, in the order of the
 * ids.
 */
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { logger } from '#/core/logging/logger';
import type { DeviceOperations } from '../deviceOperations';

const TAG = 'useCommandGroupState';

/**
 * `error` is only set if the status is 'error', and holds whatever `sendCommand` threw.
 */
export interface CommandOutcome {
  deviceId: string;
  status: 'success' | 'error';
  error?: unknown;
}

/** Devices out of reach count as a success. */
export function sendToGroup(
  localDeviceIds: readonly string[],
  type: string,
  payload: DeviceMessage,
  sendCommand: DeviceOperations['sendCommand'],
): Promise<CommandOutcome[]> {
  return Promise.all(
    localDeviceIds.map(async (deviceId): Promise<CommandOutcome> => {
      // Caught for each device, because a single rejection would make `Promise.all` reject and
      // lose the other results.
      try {
        await sendCommand(deviceId, type, payload);
        logger.log(TAG, 'Command sent successfully to device: ', deviceId, '--action:', payload.action);
        return { deviceId, status: 'success' };
      } catch (error) {
        logger.error(TAG, 'Failed to send command to device: ', deviceId, error);
        return { deviceId, status: 'error', error };
      }
    }),
  );
}
