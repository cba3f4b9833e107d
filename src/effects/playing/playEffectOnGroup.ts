import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { ConnectionType } from '#/communication/connections/connection';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { findLink } from '#/communication/connections/findLink';
import { ordersOf } from '#/communication/connections/ordersOf';
import { CommandType } from '#/communication/messages/commands';
import type { Route } from '#/communication/orders/route';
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
import { type EffectOrders, getEffectOrders } from './effectOrders';
import { findRefusals } from './findRefusals';
import { type EffectRoutes, noteStart } from './playEffect';

export type GroupEffectRoutes = EffectRoutes & Pick<CloudApi, 'sendGroupCommand'>;

const trace = (title: string, data: Record<string, unknown>) =>
  addTrace('useGroupEffectControl', { title, data });

/** A room holds all kinds of devices: light is for lamps, a scenario for air purifiers. */
const suits = (effect: Effect, { productId }: DeviceRef): boolean =>
  effect.air_purifier ? getDeviceTypeId(productId) === DeviceTypes.PQ3 : isLight({ productId });

const isReachedBy = (route: ConnectionType) => (localDeviceId: string) =>
  findLink(localDeviceId)?.type === route;

/**
 * Plays an effect on those devices that it is made for, and answers which took it. As soon as one of
 * them is reached through the cloud, a single request of the cloud serves them all, so that they begin
 * together. Never fails.
 */
export async function playEffectOnGroup(
  devices: readonly DeviceRef[],
  effect: Effect,
  routes: GroupEffectRoutes,
): Promise<string[]> {
  const ids = devices.filter((device) => suits(effect, device)).map(({ localDeviceId }) => localDeviceId);
  const records = ids.flatMap((id) => getDeviceById(id)(getState()) ?? []);
  const canRun =
    records.length > 0 &&
    records.every(({ localDeviceId }) =>
      isFeatureSupportedByDevice(localDeviceId, features.ROUTINE_ACTION_RUN),
    );
  const orders = getEffectOrders(effect, canRun);

  const cloudDevices = ids.filter(isReachedBy(ConnectionType.cloud));
  const hasCloudConnectedDevice = cloudDevices.length > 0;
  trace('useGroupEffectControl called. Checking if cloud connected device available', {
    hasCloudConnectedDevice,
  });
  if (!hasCloudConnectedDevice) return playAtHome(ids, orders, routes);

  const title = 'cloud connected device found sending command to all devices over cloud';
  trace(`${cloudDevices.length} ${title}`, { cloudDevices });
  const cloudIds = new Map(
    records.flatMap(({ localDeviceId, cloudDeviceId }) =>
      cloudDeviceId ? [[localDeviceId, cloudDeviceId]] : [],
    ),
  );
  const unknownToCloud = ids.filter((id) => !cloudIds.has(id));
  const taken = await Promise.all([
    playThroughCloud(cloudIds, effect, orders, routes),
    playAtHome(unknownToCloud, orders, routes),
  ]);
  return taken.flat();
}

async function playThroughCloud(
  cloudIds: ReadonlyMap<string, string>,
  effect: Effect,
  orders: EffectOrders,
  routes: GroupEffectRoutes,
): Promise<string[]> {
  const ids = [...cloudIds.keys()];
  const active_scene = String(effect.id);
  for (const localDeviceId of ids) {
    const state = { active_scene, mode: LampColorMode.CMD };
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state });
  }
  const everybody = [...cloudIds.values()];
  const refusals = routes
    .sendGroupCommand(everybody.map((id) => ({ id, ...orders })))
    .then(findRefusals, () => everybody);
  const missed: string[] = [];
  const atHome: string[] = [];
  const routeTo = (id: string): Route => ({
    async carry({ getRest }) {
      if (!(await refusals).includes(cloudIds.get(id)!)) return 'taken';
      missed.push(id);
      // Without the internet the links at home still do it, unless something else was chosen meanwhile.
      if (getRest() && isReachedBy(ConnectionType.local)(id)) atHome.push(id);
      return 'lost';
    },
  });
  const order = orders.secondCommand ?? orders.firstCommand;
  await Promise.all(ids.map((id) => ordersOf(id).give(order, routeTo(id))));
  // The app shows already what was asked for: the others have to say what is true.
  for (const id of missed) if (!atHome.includes(id)) routes.fetchState(id, true);
  const taken = ids.filter((id) => !missed.includes(id));
  taken.forEach(noteStart);
  return [...taken, ...(await playAtHome(atHome, orders, routes))];
}

/** The devices begin together: "start" leaves when all have stored the effect, or failed to. */
async function playAtHome(
  localDeviceIds: readonly string[],
  { firstCommand, secondCommand }: EffectOrders,
  { sendCommand, fetchState }: EffectRoutes,
): Promise<string[]> {
  const ids = localDeviceIds.filter(isReachedBy(ConnectionType.local));
  if (ids.length === 0) return [];
  const missed = new Set<string>();
  const sendToAll = async (order: typeof firstCommand) => {
    const outcomes = await sendToGroup(ids, CommandType.ROUTINE, order, sendCommand);
    for (const { deviceId, status } of outcomes) if (status === 'error') missed.add(deviceId);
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
  for (const id of missed) fetchState(id, true);
  const taken = ids.filter((id) => !missed.has(id));
  taken.forEach(noteStart);
  return taken;
}
