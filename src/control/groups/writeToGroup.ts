import { ConnectionType } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import type { DeviceMessage, SendOptions } from '#/communication/messages/deviceMessage';
import { getState } from '#/core/store/storeAccess';
import type { DeviceRef } from '#/devices/deviceRef';
import { getDeviceById } from '#/devices/devicesSlice';
import type { DeviceOperations } from '../deviceOperations';
import { createGroupRoute, type SetGroupState } from './createGroupRoute';

/** The value for one device of a group. */
export interface BatchEntry<T = unknown> {
  localDeviceId: string;
  value: T;
  /** Other fields that the device gets in the same message. */
  additional?: DeviceMessage;
}

export interface GroupRoutes extends Pick<DeviceOperations, 'setValue'> {
  setDeviceGroupState: SetGroupState;
  /** Sends the new state to the account's other phones. */
  publishState(localDeviceId: string, state: DeviceMessage): void;
}

interface GroupChange {
  targets: readonly DeviceRef[];
  messageKey: string;
  options?: SendOptions;
  routes: GroupRoutes;
}

/** Sends the same value to all targets at once. */
export function writeToGroup({
  value,
  additional,
  ...change
}: GroupChange & Omit<BatchEntry, 'localDeviceId'>): void {
  const entries = change.targets.map(({ localDeviceId }) => ({ localDeviceId, value, additional }));
  writeEntries(entries, change);
}

/** Sends each target its own value, all at once. Targets without an entry are left out. */
export function writeSeparateValues({
  entries,
  ...change
}: GroupChange & { entries: readonly BatchEntry[] }): void {
  const inOrder = change.targets.flatMap(({ localDeviceId }) =>
    entries.filter((entry) => entry.localDeviceId === localDeviceId),
  );
  writeEntries(inOrder, change);
}

/**
 * Sends each device its value. If any target is connected through the cloud, a single request to the cloud changes all
 * devices that are registered there, so that they change together.
 */
function writeEntries(
  entries: readonly BatchEntry[],
  { targets, messageKey, options = {}, routes }: GroupChange,
): void {
  const { setValue, setDeviceGroupState, publishState } = routes;
  const { getConnection } = useConnectionStore.getState();
  const isOverCloud = targets.some(
    ({ localDeviceId }) => getConnection(localDeviceId)?.type === ConnectionType.cloud,
  );
  const routeTo = createGroupRoute(setDeviceGroupState);
  for (const entry of entries) {
    const { localDeviceId } = entry;
    const id = isOverCloud && getDeviceById(localDeviceId)(getState())?.cloudDeviceId;
    if (!id) {
      void setValue(localDeviceId, messageKey, entry.value, options, entry.additional);
      continue;
    }
    const state: DeviceMessage = { ...entry.additional, [messageKey]: entry.value };
    publishState(localDeviceId, state);
    useDeviceStateStore.getState().updateDeviceState({
      localDeviceId,
      state: state.scene ? { ...state, active_scene: state.scene } : state,
    });
    void pendingCommandsOf(localDeviceId).submit(state, routeTo(localDeviceId, id), { options });
  }
}
