import { type RouteProp, StackActions, useNavigation, useRoute } from '@react-navigation/native';
import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { deviceGroupActions, getDeviceGroupById } from '#/devices/deviceGroupsSlice';
import { GroupFormView } from './GroupFormView';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_DEVICE_GROUP]: { id: string };
  }
}

export function EditDeviceGroupScreen() {
  const navigation = useNavigation();
  const { id } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_DEVICE_GROUP>>().params;
  const group = useSelector(getDeviceGroupById(id));
  const isGone = !group;
  useEffect(() => {
    // Removed on another phone: there is nothing left to edit.
    if (isGone && navigation.isFocused()) navigation.dispatch(StackActions.popToTop());
  }, [isGone, navigation]);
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
