import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import { useShallow } from 'zustand/react/shallow';
import { ConnectionStatus } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { getDeviceStatesByIdList, useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { ownEntry } from '#/core/ownEntry';
import { getDeviceGroupInfo } from '#/devices/groupRepresentative';
import { getDeviceConfigById } from '#/devices/products/deviceConfigSlice';
import { getGroupMessageKey } from '#/devices/products/messageKeys';
import { isErrorDeviceConfig } from '#/devices/products/productConfig';
import { getCommonValue, getEntity, getMemberValues, getTargets, type MemberValue } from './groupMembers';

/** Returns the devices that a group's controls apply to, their values of a trait, and the trait's key in messages. */
export function useGroupMembers(entityId: string | undefined, traitId: string) {
  const entity = useSelector(getEntity(entityId));
  const targets = useMemo(() => (entity ? getTargets(entity) : []), [entity]);
  const config = useSelector(getDeviceConfigById(entity && getDeviceGroupInfo(entity).productId));
  const messageKey = getGroupMessageKey(config, traitId);

  const connected = useConnectionStore(
    useShallow(({ connections }) =>
      targets
        .map(({ localDeviceId }) => localDeviceId)
        .filter((id) => ownEntry(connections, id)?.status === ConnectionStatus.connected),
    ),
  );
  // Selects only the trait's values, so that reports of other values cause no render.
  const reported = useDeviceStateStore(
    useShallow((store) => {
      if (messageKey === undefined || isErrorDeviceConfig(config)) return {};
      return getMemberValues(connected, getDeviceStatesByIdList(connected)(store), messageKey);
    }),
  );
  const values = useMemo(
    () => Object.entries(reported).map(([localDeviceId, value]): MemberValue => ({ localDeviceId, value })),
    [reported],
  );
  return { targets, messageKey, values };
}

/** Returns the value that all devices in a group or room share (or the default), and the value of each device. */
export function useDeviceGroupStateSelector<T>(
  entityId: string | undefined,
  traitId: string,
  defaultValue?: T,
): [commonValue: T | undefined, values: MemberValue<T>[]] {
  const { values } = useGroupMembers(entityId, traitId);
  return [getCommonValue(values, defaultValue), values as MemberValue<T>[]];
}
