import { ConnectionType } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { ordersOf } from '#/communication/connections/ordersOf';
import type { DeviceMessage, SendOptions } from '#/communication/messages/deviceMessage';
import { getState } from '#/core/store/storeAccess';
import type { DeviceRef } from '#/devices/deviceRef';
import { getDeviceById } from '#/devices/devicesSlice';
import type { DeviceOperations } from '../deviceOperations';
import { createGroupRoute, type SetGroupState } from './createGroupRoute';

/** One member's share of a write that gives each its own. */
export interface BatchEntry<T = unknown> {
  localDeviceId: string;
  value: T;
  additional?: DeviceMessage;
}

export interface GroupSendOptions extends SendOptions {
  /** The value is a list of `BatchEntry`; members without one are left out. */
  isBatchChange?: boolean;
}

export interface GroupRoads extends Pick<DeviceOperations, 'setValue'> {
  setDeviceGroupState: SetGroupState;
  /** Tells the account's other phones. */
  publishState(localDeviceId: string, state: DeviceMessage): void;
}

/**
 * Writes to all targets at once. As soon as one is reached through the cloud, a single request of
 * the cloud serves them all, so that they change together.
 */
export function writeToGroup(
  targets: readonly DeviceRef[],
  messageKey: string,
  value: unknown,
  additional: DeviceMessage | undefined,
  { isBatchChange, ...options }: GroupSendOptions,
  { setValue, setDeviceGroupState, publishState }: GroupRoads,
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
    void ordersOf(localDeviceId).give(state, routeTo(localDeviceId, id), { options });
  }
}
