/*
 * Translates a shortcut's setting into messages for lamps, vacuums and air purifiers. Each device
 * type has a list of plugins, and the runner picks one by its message key. Most plugins write the
 * value and its second setting in one message. Scenes are different: they are looked up in the
 * store and started with one or two routine commands, which must go out in order.
 */
import { CommandType } from '#/communication/messages/commands';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import type { DeviceOperations } from '#/control/deviceOperations';
import { logS } from '#/core/logging/log';
import { getState } from '#/core/store/storeAccess';
import type { DeviceRef } from '#/devices/deviceRef';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { DevicePowerStatus, DeviceTypes } from '#/devices/products/deviceTypes';
import { features, isFeatureSupportedByDevice } from '#/devices/products/features';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { getPlayCommands, repeatScript } from '#/effects/playing/playCommands';
import { Cleaning, MessageKeyForSiri, type ShortcutInfo } from './shortcutConfig';

/** The log tag for everything that a spoken shortcut starts. */
export const TAG = 'SiriShortcutsRunner';

/**
 * Limits the plugins to the two operations they need, so a caller can supply just these.
 */
export type ShortcutContext = Pick<DeviceOperations, 'setValue' | 'sendCommand'>;

export interface ShortcutPlugin {
  msgKey: MessageKeyForSiri;
  execute(device: DeviceRef, info: ShortcutInfo, context: ShortcutContext): Promise<unknown>;
}

/** Creates a plugin that sends the additional fields and then the value, in a single message. */
const createWritePlugin = (
  msgKey: MessageKeyForSiri,
  getAdditional: (option?: number) => DeviceMessage = () => ({}),
): ShortcutPlugin => ({
  msgKey,
  // The plugin's own key names the field to write, and `getAdditional` turns the option into
  // further fields of that message.
  execute: ({ localDeviceId }, { value, option }, { setValue }) =>
    setValue(localDeviceId, msgKey, value, undefined, getAdditional(option)),
});

/**
 * Added to colours and whites so that the same message also switches the lamp on.
 */
const on = { status: DevicePowerStatus.ON };
/**
 * A missing or zero percentage adds no field, which leaves the brightness out of the message.
 */
const brightness = (percentage?: number) => (percentage ? { brightness: { percentage } } : {});

const status = createWritePlugin(MessageKeyForSiri.status, brightness);

async function startScene(device: DeviceRef, info: ShortcutInfo, context: ShortcutContext): Promise<boolean> {
  const { localDeviceId, productId } = device;
  // Not awaited, so the scene does not wait for the brightness to be confirmed.
  if (info.option) void context.setValue(localDeviceId, 'brightness', { percentage: info.option });
  const effect = getEffectById(Number(info.value))(getState());
  // Tells the lamp's plugin that there is nothing to play, so it does not switch the lamp on.
  if (!effect) return false;
  const canRun = isFeatureSupportedByDevice(localDeviceId, features.ROUTINE_ACTION_RUN);
  const isLamp = getDeviceTypeId(productId) === DeviceTypes.LIGHT;
  // Lamps get a script wrapped by `repeatScript`, other devices the effect's commands as they are.
  const script = isLamp ? repeatScript(effect.commands) : effect.commands;
  const { firstCommand, secondCommand } = getPlayCommands(effect, canRun, script);
  try {
    await context.sendCommand(localDeviceId, CommandType.ROUTINE, firstCommand);
    // Waits for the first command to finish. If that one fails, the `catch` block is entered and
    // this one is not sent.
    if (secondCommand) await context.sendCommand(localDeviceId, CommandType.ROUTINE, secondCommand);
  } catch (error) {
    logS(TAG, '[ScenePlugin] ERROR Could not start scene', error);
  }
  return true;
}

/**
 * A lamp's scene needs a second step for the power, whereas a colour or a white carries it in its
 * own message.
 */
export const lightPlugins: readonly ShortcutPlugin[] = [
  {
    msgKey: MessageKeyForSiri.scene,
    async execute(device, info, context) {
      // `startScene` returns false only for unknown scenes. A lamp that has refused the scene is still switched on.
      if (await startScene(device, info, context))
        await context.setValue(device.localDeviceId, 'status', DevicePowerStatus.ON);
    },
  },
  createWritePlugin(MessageKeyForSiri.color, (option) => ({ ...on, ...brightness(option) })),
  createWritePlugin(MessageKeyForSiri.temperature, (option) => ({ ...on, ...brightness(option) })),
  status,
];

/**
 * Mode 3 with suction 2 is written as `workingmode` 3 plus `suction` 2. Suction on its own also
 * sends `cleaning: 'on'`, so that the vacuum starts.
 */
export const vacuumRobotPlugins: readonly ShortcutPlugin[] = [
  createWritePlugin(MessageKeyForSiri.workingmode, (suction) => (suction ? { suction } : {})),
  createWritePlugin(MessageKeyForSiri.cleaning),
  createWritePlugin(MessageKeyForSiri.suction, () => ({ cleaning: Cleaning.ON })),
];

/**
 * Fan level 2 arrives as `run_mode` 0 with option 2 and is sent with `p_level` 2. A mode without
 * an option is sent alone.
 */
export const airPurifierPlugins: readonly ShortcutPlugin[] = [
  { msgKey: MessageKeyForSiri.scene, execute: startScene },
  createWritePlugin(MessageKeyForSiri.runningmode, (p_level) => (p_level ? { p_level } : {})),
  status,
];
