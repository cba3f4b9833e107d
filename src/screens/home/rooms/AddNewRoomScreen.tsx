import { type RouteProp, useRoute } from '@react-navigation/native';
import { numberDuplicate } from '#/core/duplicateNames';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { DEFAULT_ROOM_ICON } from '#/devices/defaults';
import { getRooms, roomActions } from '#/devices/roomsSlice';
import { RoomFormView } from './RoomFormView';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /** The icon is set by the icon picker. */
    [ModalRoute.ADD_ROOM]: { icon?: string } | undefined;
  }
}

const texts = {
  headline: 'room:new:headline',
  name: 'room:new:name_input_label',
  placeholder: 'room:new:room_input_placeholder',
};

export function AddNewRoomScreen() {
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.ADD_ROOM>>();
  const icon = params?.icon ?? DEFAULT_ROOM_ICON;
  return (
    <RoomFormView
      icon={icon}
      texts={texts}
      onSave={({ name, devices }) => {
        const numbered = numberDuplicate(getRooms(getState()), name);
        dispatch(
          roomActions.addRoom({ id: crypto.randomUUID(), name: numbered, icon, type: 'room', devices }),
        );
      }}
    />
  );
}
