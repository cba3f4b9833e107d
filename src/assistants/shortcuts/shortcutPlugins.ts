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
import { getEffectOrders, goRound } from '#/effects/playing/effectOrders';
import { Cleaning, MessageKeyForSiri, type ShortcutInfo } from './shortcutConfig';

/** The log tag of everything that a spoken shortcut sets off. */
export const TAG = 'SiriShortcutsRunner';

export type ShortcutContext = Pick<DeviceOperations, 'setValue' | 'sendCommand'>;

/** Carries out the shortcuts with one message key. */
export interface ShortcutPlugin {
  msgKey: MessageKeyForSiri;
  execute(device: DeviceRef, info: ShortcutInfo, context: ShortcutContext): Promise<unknown>;
}

/** One message with the value, after whatever goes with it. */
const writes = (
  msgKey: MessageKeyForSiri,
  getAdditional: (option?: number) => DeviceMessage = () => ({}),
): ShortcutPlugin => ({
  msgKey,
  execute: ({ localDeviceId }, { value, option }, { setValue }) =>
    setValue(localDeviceId, msgKey, value, undefined, getAdditional(option)),
});

const on = { status: DevicePowerStatus.ON };
const brightness = (percentage?: number) => (percentage ? { brightness: { percentage } } : {});

const status = writes(MessageKeyForSiri.status, brightness);

async function startScene(device: DeviceRef, info: ShortcutInfo, context: ShortcutContext): Promise<boolean> {
  const { localDeviceId, productId } = device;
  if (info.option) void context.setValue(localDeviceId, 'brightness', { percentage: info.option });
  const effect = getEffectById(Number(info.value))(getState());
  if (!effect) return false;
  const canRun = isFeatureSupportedByDevice(localDeviceId, features.ROUTINE_ACTION_RUN);
  const isLamp = getDeviceTypeId(productId) === DeviceTypes.LIGHT;
  const script = isLamp ? goRound(effect.commands) : effect.commands;
  const { firstCommand, secondCommand } = getEffectOrders(effect, canRun, script);
  try {
    await context.sendCommand(localDeviceId, CommandType.ROUTINE, firstCommand);
    if (secondCommand) await context.sendCommand(localDeviceId, CommandType.ROUTINE, secondCommand);
  } catch (error) {
    logS(TAG, '[ScenePlugin] ERROR Could not start scene', error);
  }
  return true;
}

export const lightPlugins: readonly ShortcutPlugin[] = [
  {
    msgKey: MessageKeyForSiri.scene,
    async execute(device, info, context) {
      // The lamp goes on also when it has refused the scene.
      if (await startScene(device, info, context))
        await context.setValue(device.localDeviceId, 'status', DevicePowerStatus.ON);
    },
  },
  writes(MessageKeyForSiri.color, (option) => ({ ...on, ...brightness(option) })),
  writes(MessageKeyForSiri.temperature, (option) => ({ ...on, ...brightness(option) })),
  status,
];

export const vacuumRobotPlugins: readonly ShortcutPlugin[] = [
  writes(MessageKeyForSiri.workingmode, (suction) => (suction ? { suction } : {})),
  writes(MessageKeyForSiri.cleaning),
  writes(MessageKeyForSiri.suction, () => ({ cleaning: Cleaning.ON })),
];

export const airPurifierPlugins: readonly ShortcutPlugin[] = [
  { msgKey: MessageKeyForSiri.scene, execute: startScene },
  writes(MessageKeyForSiri.runningmode, (p_level) => (p_level ? { p_level } : {})),
  status,
];
