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

/** The value for one device of a group, if the devices get different values. */
export interface BatchEntry<T = unknown> {
  localDeviceId: string;
  value: T;
  additional?: DeviceMessage;
}

export interface GroupSendOptions extends SendOptions {
  /** Whether the value is a list of `BatchEntry`. Devices without an entry are left out. */
  isBatchChange?: boolean;
}

export interface GroupRoutes extends Pick<DeviceOperations, 'setValue'> {
  setDeviceGroupState: SetGroupState;
  /** Sends the new state to the account's other phones. */
  publishState(localDeviceId: string, state: DeviceMessage): void;
}

/**
 * Sends a value to all targets at once. If any of them is connected through the cloud, a single request to the cloud
 * changes all targets that are registered there, so that they change together.
 */
export function writeToGroup(
  targets: readonly DeviceRef[],
  messageKey: string,
  value: unknown,
  additional: DeviceMessage | undefined,
  { isBatchChange, ...options }: GroupSendOptions,
  { setValue, setDeviceGroupState, publishState }: GroupRoutes,
): void {
  const entries = targets.flatMap(({ localDeviceId }): BatchEntry[] => {
    if (!isBatchChange) return [{ localDeviceId, value, additional }];
    return (value as BatchEntry[]).filter((entry) => entry.localDeviceId === localDeviceId);
  });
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
