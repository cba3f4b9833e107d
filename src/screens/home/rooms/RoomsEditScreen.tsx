import { type RouteProp, useRoute } from '@react-navigation/native';
import { useSelector } from 'react-redux';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { DEFAULT_ROOM_ICON } from '#/devices/defaults';
import { getRoomById, type Room, roomActions } from '#/devices/roomsSlice';
import { RoomFormView } from './RoomFormView';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /** If `room` is missing, the form saves nothing. The icon picker sets `icon`. */
    [ModalRoute.ROOM_EDIT]: { room?: Room; icon?: string };
  }
}

const texts = {
  headline: 'room:edit:headline',
  name: 'room:edit:name_input_label',
  placeholder: 'room:edit:room_input_placeholder',
};

export function RoomsEditScreen() {
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.ROOM_EDIT>>();
  const room = useSelector(getRoomById(params.room?.id));
  const icon = params.icon ?? room?.icon ?? DEFAULT_ROOM_ICON;
  return (
    <RoomFormView
      icon={icon}
      room={room}
      texts={texts}
      onSave={(values) => room && dispatch(roomActions.updateRoom({ id: room.id, icon, ...values }))}
    />
  );
}
