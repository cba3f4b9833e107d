import { type RouteProp, useRoute } from '@react-navigation/native';
import { useSelector } from 'react-redux';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { useLast } from '#/core/useLast';
import { deviceGroupActions, getDeviceGroupById } from '#/devices/deviceGroupsSlice';
import { GroupFormView } from './GroupFormView';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_DEVICE_GROUP]: { id: string };
  }
}

export function EditDeviceGroupScreen() {
  const { id } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_DEVICE_GROUP>>().params;
  const group = useLast(useSelector(getDeviceGroupById(id)));
  if (!group) return null;
  return (
    <GroupFormView
      initialValues={group}
      onSave={({ name, devices }) =>
        dispatch(deviceGroupActions.updateDeviceGroup({ ...group, name, devices }))
      }
    />
  );
}
