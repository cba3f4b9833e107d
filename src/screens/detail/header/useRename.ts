import { useEffect, useRef } from 'react';
import { useDispatch } from 'react-redux';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { warnS } from '#/core/logging/log';
import { getState } from '#/core/store/storeAccess';
import { deviceGroupActions } from '#/devices/deviceGroupsSlice';
import { deviceActions, getDeviceById, isDevice } from '#/devices/devicesSlice';
import { roomActions } from '#/devices/roomsSlice';
import type { Entity } from '../../widgets/widgetProps';

/** Also renames the cloud's own record of a device. */
export function useRename(entity: Entity): (name: string) => void {
  const dispatch = useDispatch();
  const api = useApi();
  const current = useRef(entity.name);
  useEffect(() => {
    current.current = entity.name;
  }, [entity.name]);

  return (name) => {
    if (name === current.current) return;
    current.current = name;
    if (!isDevice(entity)) {
      if ('icon' in entity) dispatch(roomActions.updateRoom({ id: entity.id, name }));
      else dispatch(deviceGroupActions.updateDeviceGroup({ ...entity, name }));
      return;
    }
    const { localDeviceId, cloudDeviceId } = entity;
    // If another phone removes the device, this screen closes and saves the name. That must not bring the device back.
    if (!getDeviceById(localDeviceId)(getState())) return;
    dispatch(deviceActions.updateDevice({ localDeviceId, name }));
    if (!cloudDeviceId) return;
    api
      .updateDevice(cloudDeviceId, { name })
      .catch((error) => warnS('Name', 'The new name could not be saved in the cloud', error));
  };
}
