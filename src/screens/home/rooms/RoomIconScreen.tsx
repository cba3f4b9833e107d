import {
  type NavigationProp,
  type RouteProp,
  StackActions,
  useNavigation,
  useRoute,
} from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import type { AppScreens } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { DEFAULT_ROOM_ICON } from '#/devices/defaults';
import type { Room } from '#/devices/roomsSlice';
import { roomIcons } from '#/ui/roundIcons';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { IconChoice } from '../../IconChoice';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /** The form's current icon, and the room that the form edits. */
    [ModalRoute.ROOM_SELECT_ICON]: { icon?: string; room?: Room };
  }
}

export function RoomIconScreen() {
  const { t } = useTranslation();
  const [, { icon }] = useTheme(defaultStyleSheetFactory);
  const { border, fill } = icon;
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.ROOM_SELECT_ICON>>();

  /** Returns to the form that opened this screen, which still has everything that the user typed and ticked. */
  const returnToForm = (icon: string) => {
    if (!navigation.isFocused()) return;
    const { routes, index } = navigation.getState();
    const form = routes[index - 1]?.name ?? ModalRoute.ROOM_EDIT;
    navigation.dispatch(StackActions.popTo(form, { icon, room: params.room }, { merge: true }));
  };

  return (
    <IconChoice
      overline={t('room:overline')}
      icons={roomIcons}
      colors={{ iconColor: border, iconFillColor: fill }}
      selectedIcon={params.icon ?? DEFAULT_ROOM_ICON}
      onSelect={returnToForm}
    />
  );
}
