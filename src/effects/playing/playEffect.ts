import { takeReport } from '#/communication/connections/takeReport';
import { CommandType } from '#/communication/messages/commands';
import type { CommandState } from '#/control/deviceStateContext';
import { logger } from '#/core/logging/logger';
import { addTrace } from '#/core/logging/trace';
import type { Effect } from '#/devices/effects/effect';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { features, isFeatureSupportedByDevice } from '#/devices/products/features';
import { getPlayCommands } from './playCommands';

const TAG = 'useEffectControl';
const trace = (title: string, data: Record<string, unknown> = {}) => addTrace(TAG, { title, data });

export type PlayOperations = Pick<CommandState, 'sendCommand' | 'fetchState'>;

/** Shows a device as on. Effects switch devices on, but many devices report that only to the cloud. */
export const showAsOn = (localDeviceId: string): void =>
  takeReport(localDeviceId, { status: DevicePowerStatus.ON });

/** Resolves to whether the device has accepted the effect. Never rejects. */
export async function playEffect(
  localDeviceId: string,
  effect: Effect,
  { sendCommand, fetchState }: PlayOperations,
): Promise<boolean> {
  const runCommandEnabled = isFeatureSupportedByDevice(localDeviceId, features.ROUTINE_ACTION_RUN);
  trace('handleEffectControl invoked', { runCommandEnabled });
  const { firstCommand, secondCommand } = getPlayCommands(effect, runCommandEnabled);
  try {
    if (secondCommand) trace('run command disabled..Proceeding to call sendCommand. action:put');
    else {
      const data = { runCommandEnabled, sceneId: effect.id };
      trace('runCommandEnabled..Proceeding to call sendCommand', data);
    }
    if (!(await sendCommand(localDeviceId, CommandType.ROUTINE, firstCommand))) return false;
    if (secondCommand) {
      trace('Put action send. Proceeding to send start action');
      if (!(await sendCommand(localDeviceId, CommandType.ROUTINE, secondCommand))) return false;
    }
    trace(secondCommand ? 'Effect executed.Start action complete ' : 'Command sent');
    showAsOn(localDeviceId);
    return true;
  } catch (error) {
    logger.error(TAG, 'Could not start scene', error);
    // The app already shows the effect as playing, so the device's actual state has to be fetched.
    fetchState(localDeviceId, true);
    return false;
  }
}
