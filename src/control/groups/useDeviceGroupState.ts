/*
 * Lets a control read and change one trait of a group or room. The values come from connected
 * members with a known state, while a change is handed on for all targets, connected or not. The
 * setter collects the routes for a change and leaves the choice between them to the write
 * functions.
 */
import { useCallback } from 'react';
import { publishState } from '#/communication/clients/publishState';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import type { DeviceMessage, SendOptions } from '#/communication/messages/deviceMessage';
import { useSocketManager } from '#/communication/SocketProvider';
import { useDevicesState } from '../deviceStateContext';
import { getCommonValue, type MemberValue } from './groupMembers';
import { useGroupMembers } from './useDeviceGroupStateSelector';
import { type BatchEntry, type GroupRoutes, writeSeparateValues, writeToGroup } from './writeToGroup';

export interface GroupSendOptions extends SendOptions {
  /** Whether the value is a list of `BatchEntry`. Devices without an entry are left out. */
  isBatchChange?: boolean;
}

/**
 * Which of the two forms `value` has is decided by `isBatchChange` in the hook's options, not by
 * looking at the value.
 */
export type GroupSetter<T> = (value: T | BatchEntry<T>[], additional?: DeviceMessage) => void;

/** Returns the value of a trait if it is the same on all devices in a group or room, or the default if it isn't. */
export function useDeviceGroupState<T>(
  entityId: string | undefined,
  traitId: string,
  defaultValue?: T,
  options?: GroupSendOptions,
): [
  commonValue: T | undefined,
  setValue: GroupSetter<T>,
  values: MemberValue<T>[],
  messageKey: string | undefined,
] {
  const { targets, messageKey, values } = useGroupMembers(entityId, traitId);
  const deviceOperations = useDevicesState();
  const { setDeviceGroupState } = useApi();
  const { socket } = useSocketManager();

  // Callers should keep `options` stable, since a new object on each render also creates a new
  // setter each time.
  const setValue = useCallback<GroupSetter<T>>(
    (value, additional) => {
      // Without a key for the trait there is no field to write, so the call does nothing.
      if (!messageKey) return;
      const { isBatchChange, ...sendOptions } = options ?? {};
      const routes: GroupRoutes = {
        ...deviceOperations,
        setDeviceGroupState,
        publishState: (localDeviceId, state) => publishState(socket, localDeviceId, state),
      };
      const change = { targets, messageKey, options: sendOptions, routes };
      // In a batch, the setter's own `additional` isn't used, because each entry brings its own.
      if (isBatchChange) writeSeparateValues({ ...change, entries: value as BatchEntry<T>[] });
      else writeToGroup({ ...change, value, additional });
    },
    [targets, messageKey, options, deviceOperations, setDeviceGroupState, socket],
  );
  // With no values to compare, for example while no member is connected, the common value is the
  // default.
  return [getCommonValue(values, defaultValue), setValue, values as MemberValue<T>[], messageKey];
}
