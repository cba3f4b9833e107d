import { takeReport } from '#/communication/connections/takeReport';
import { CommandType } from '#/communication/messages/commands';
import type { CommandState } from '#/control/deviceStateContext';
import { logger } from '#/core/logging/logger';
import { addTrace } from '#/core/logging/trace';
import type { Effect } from '#/devices/effects/effect';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { features, isFeatureSupportedByDevice } from '#/devices/products/features';
import { getEffectOrders } from './effectOrders';

const TAG = 'useEffectControl';
const trace = (title: string, data: Record<string, unknown> = {}) => addTrace(TAG, { title, data });

export type EffectRoutes = Pick<CommandState, 'sendCommand' | 'fetchState'>;

/** An effect switches its device on, which many report to nobody but the cloud. */
export const noteStart = (localDeviceId: string): void =>
  takeReport(localDeviceId, { status: DevicePowerStatus.ON });

/** Plays an effect on one device and answers whether it took it. Never fails. */
export async function playEffect(
  localDeviceId: string,
  effect: Effect,
  { sendCommand, fetchState }: EffectRoutes,
): Promise<boolean> {
  const runCommandEnabled = isFeatureSupportedByDevice(localDeviceId, features.ROUTINE_ACTION_RUN);
  trace('handleEffectControl invoked', { runCommandEnabled });
  const { firstCommand, secondCommand } = getEffectOrders(effect, runCommandEnabled);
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
    noteStart(localDeviceId);
    return true;
  } catch (error) {
    logger.error(TAG, 'Could not start scene', error);
    // The app shows already what was asked for: the device has to say what is true.
    fetchState(localDeviceId, true);
    return false;
  }
}
