import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { ConnectionType } from '#/communication/connections/connection';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { findLink } from '#/communication/connections/findLink';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import { CommandType } from '#/communication/messages/commands';
import type { Route } from '#/communication/pendingCommands/route';
import { sendToGroup } from '#/control/groups/sendToGroup';
import { addTrace } from '#/core/logging/trace';
import { getState } from '#/core/store/storeAccess';
import type { DeviceRef } from '#/devices/deviceRef';
import { getDeviceById } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { LampColorMode } from '#/devices/lampColorMode';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { features, isFeatureSupportedByDevice } from '#/devices/products/features';
import { getDeviceTypeId, isLight } from '#/devices/products/productConfigs/localConfigs';
import { findRefusals } from './findRefusals';
import { getPlayCommands, type PlayCommands } from './playCommands';
import { type PlayOperations, showAsOn } from './playEffect';

export type GroupPlayOperations = PlayOperations & Pick<CloudApi, 'sendGroupCommand'>;

const trace = (title: string, data: Record<string, unknown>) =>
  addTrace('useGroupEffectControl', { title, data });

/** Whether a device can play the effect. Light effects are for lamps, scenarios for air purifiers. */
const canPlay = (effect: Effect, { productId }: DeviceRef): boolean =>
  effect.air_purifier ? getDeviceTypeId(productId) === DeviceTypes.PQ3 : isLight({ productId });

const isConnectedBy = (route: ConnectionType) => (localDeviceId: string) =>
  findLink(localDeviceId)?.type === route;

/**
 * Plays an effect on the devices that it is made for, and resolves to the ids of those that have accepted it. If any
 * device is connected through the cloud, one cloud request is sent for all devices that the cloud knows, so that they
 * start together. Never rejects.
 */
export async function playEffectOnGroup(
  devices: readonly DeviceRef[],
  effect: Effect,
  operations: GroupPlayOperations,
): Promise<string[]> {
  const ids = devices.filter((device) => canPlay(effect, device)).map(({ localDeviceId }) => localDeviceId);
  const records = ids.flatMap((id) => getDeviceById(id)(getState()) ?? []);
  const canRun =
    records.length > 0 &&
    records.every(({ localDeviceId }) =>
      isFeatureSupportedByDevice(localDeviceId, features.ROUTINE_ACTION_RUN),
    );
  const commands = getPlayCommands(effect, canRun);

  const cloudDevices = ids.filter(isConnectedBy(ConnectionType.cloud));
  const hasCloudConnectedDevice = cloudDevices.length > 0;
  trace('useGroupEffectControl called. Checking if cloud connected device available', {
    hasCloudConnectedDevice,
  });
  if (!hasCloudConnectedDevice) return playLocally(ids, commands, operations);

  const title = 'cloud connected device found sending command to all devices over cloud';
  trace(`${cloudDevices.length} ${title}`, { cloudDevices });
  const cloudIds = new Map(
    records.flatMap(({ localDeviceId, cloudDeviceId }) =>
      cloudDeviceId ? [[localDeviceId, cloudDeviceId]] : [],
    ),
  );
  const unknownToCloud = ids.filter((id) => !cloudIds.has(id));
  const accepted = await Promise.all([
    playThroughCloud(cloudIds, effect, commands, operations),
    playLocally(unknownToCloud, commands, operations),
  ]);
  return accepted.flat();
}

async function playThroughCloud(
  cloudIds: ReadonlyMap<string, string>,
  effect: Effect,
  commands: PlayCommands,
  operations: GroupPlayOperations,
): Promise<string[]> {
  const ids = [...cloudIds.keys()];
  const active_scene = String(effect.id);
  for (const localDeviceId of ids) {
    const state = { active_scene, mode: LampColorMode.CMD };
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state });
  }
  const allCloudIds = [...cloudIds.values()];
  const refusals = operations
    .sendGroupCommand(allCloudIds.map((id) => ({ id, ...commands })))
    .then(findRefusals, () => allCloudIds);
  const failed: string[] = [];
  const localRetries: string[] = [];
  const routeTo = (id: string): Route => ({
    async deliver({ getRest }) {
      if (!(await refusals).includes(cloudIds.get(id)!)) return 'taken';
      failed.push(id);
      // Retries over the local link, which works without the internet. `getRest` returns nothing if a newer command has
      // replaced the effect.
      if (getRest() && isConnectedBy(ConnectionType.local)(id)) localRetries.push(id);
      return 'lost';
    },
  });
  const command = commands.secondCommand ?? commands.firstCommand;
  await Promise.all(ids.map((id) => pendingCommandsOf(id).submit(command, routeTo(id))));
  // The app already shows these devices as playing the effect. Fetch their actual state, unless they are retried.
  for (const id of failed) if (!localRetries.includes(id)) operations.fetchState(id, true);
  const accepted = ids.filter((id) => !failed.includes(id));
  accepted.forEach(showAsOn);
  return [...accepted, ...(await playLocally(localRetries, commands, operations))];
}

/**
 * Plays an effect over local links. "start" is sent only after each device has stored the effect or failed to, so that
 * the devices start together.
 */
async function playLocally(
  localDeviceIds: readonly string[],
  { firstCommand, secondCommand }: PlayCommands,
  { sendCommand, fetchState }: PlayOperations,
): Promise<string[]> {
  const ids = localDeviceIds.filter(isConnectedBy(ConnectionType.local));
  if (ids.length === 0) return [];
  const failed = new Set<string>();
  const sendToAll = async (command: typeof firstCommand) => {
    const outcomes = await sendToGroup(ids, CommandType.ROUTINE, command, sendCommand);
    for (const { deviceId, status } of outcomes) if (status === 'error') failed.add(deviceId);
    return outcomes;
  };

  const runCommandEnabled = !secondCommand;
  trace('All devices have local connection.Checking routine_run command..', { runCommandEnabled });
  if (runCommandEnabled) {
    trace('routine_run command enabled. Proceeding to call sendGroupCommand', {});
    const routine_run_command_response = await sendToAll(firstCommand);
    trace('routine_run command executed for group', { routine_run_command_response });
  } else {
    trace('routine_run command not enabled all of the devices. Proceeding to call sendGroupCommand', {});
    const putCommandResponse = await sendToAll(firstCommand);
    trace('put command executed for all devices', { putCommandResponse });
    const startCommandResponse = await sendToAll(secondCommand);
    trace('start command executed for all devices', { startCommandResponse });
  }
  for (const id of failed) fetchState(id, true);
  const accepted = ids.filter((id) => !failed.has(id));
  accepted.forEach(showAsOn);
  return accepted;
}
