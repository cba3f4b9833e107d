/*
 * Carries out a validated shortcut on the device or group that it names. The id is resolved to
 * devices and a device type, and the type and message key together select a plugin. Each device
 * then waits for its own connection before the plugin sends anything to it. An unknown target, an
 * unsupported key or a device that stays offline ends quietly, without an error.
 */
import { type Connection, ConnectionStatus } from '#/communication/connections/connection';
import { isExpired } from '#/communication/pendingCommands/commandRules';
import { logS } from '#/core/logging/log';
import { getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { getDeviceGroupById } from '#/devices/deviceGroupsSlice';
import type { DeviceRef } from '#/devices/deviceRef';
import { getDeviceById } from '#/devices/devicesSlice';
import { getDeviceGroupInfo } from '#/devices/groupRepresentative';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type { SpokenShortcut } from './readShortcutInfo';
import { EntityType } from './shortcutConfig';
import {
  airPurifierPlugins,
  lightPlugins,
  type ShortcutContext,
  type ShortcutPlugin,
  TAG,
  vacuumRobotPlugins,
} from './shortcutPlugins';

/**
 * Together with the interval, this allows about ten seconds of waiting.
 */
const ATTEMPTS = 10;
const INTERVAL_MS = 1000;

export interface RunnerContext extends ShortcutContext {
  getConnection(localDeviceId: string): Connection | undefined;
}

/**
 * The map is partial, so a lookup with another device type yields undefined.
 */
const plugins: Partial<Record<string, readonly ShortcutPlugin[]>> = {
  [DeviceTypes.LIGHT]: lightPlugins,
  [DeviceTypes.ZR2]: vacuumRobotPlugins,
  [DeviceTypes.PQ3]: airPurifierPlugins,
};

/**
 * Waits a few seconds for a device to connect, because the shortcut may have only just started the app. Returns whether
 * the device has connected in time.
 */
async function waitForConnection({ getConnection }: RunnerContext, localDeviceId: string): Promise<boolean> {
  // Looks the connection up again on each call, because it may not exist yet when the waiting
  // starts.
  const isConnected = () => getConnection(localDeviceId)?.status === ConnectionStatus.connected;
  // The attempts limit the number of pauses, not the time that passes. The start time lets
  // `isExpired` judge the real delay afterwards.
  const spokenAt = Date.now();
  for (let attempt = 1; attempt <= ATTEMPTS && !isConnected(); attempt++) {
    logS(TAG, 'CONNECTION STATUS ⇒ attempt', attempt, getConnection(localDeviceId)?.status);
    await sleep(INTERVAL_MS);
  }
  return isConnected() && !isExpired(spokenAt);
}

function findTarget({ id, entityType }: SpokenShortcut): { type?: string; devices: readonly DeviceRef[] } {
  if (entityType === EntityType.device) {
    // Reads the store at the time of the call. A device that is no longer there gives an empty
    // list, so nothing runs.
    const device = getDeviceById(id)(getState());
    return { type: getDeviceTypeId(device?.productId), devices: device ? [device] : [] };
  }
  const group = getDeviceGroupById(id)(getState());
  return group ? { type: getDeviceGroupInfo(group).deviceType, devices: group.devices } : { devices: [] };
}

/** Runs a shortcut on its device, or on each device of its group as soon as that one is connected. */
export async function runShortcut(info: SpokenShortcut, context: RunnerContext): Promise<void> {
  // A missing type becomes an empty string, which matches no entry in `plugins`.
  const { type = '', devices } = findTarget(info);
  const plugin = plugins[type]?.find(({ msgKey }) => msgKey === info.msgKey);
  if (!plugin) return;
  // The devices run side by side, so one that is slow to connect does not hold up the others.
  await Promise.all(
    devices.map(async (device) => {
      if (!(await waitForConnection(context, device.localDeviceId))) return;
      logS(TAG, '===PLUGIN FOUND====', info.msgKey, device.localDeviceId, device.productId);
      await plugin.execute(device, info, context);
    }),
  );
}
