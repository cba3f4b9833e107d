import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { ComponentProps } from 'react';
import type { AppScreens } from '#/core/navigation/navigation';
import type { SettingRoute } from '#/core/navigation/routes';
import type { Header } from '#/ui/Header';
import type { ListItemProps } from '#/ui/ListItem';
import { RowCard } from '#/ui/RowCard';
import { SettingsFrame } from './SettingsFrame';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    SettingList: { header: ComponentProps<typeof Header>; list: ListItemProps[] };
  }
}

/** Lets the user pick one of the rows that it is opened with. */
export function ListScreen() {
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const { header, list } = useRoute<RouteProp<AppScreens, typeof SettingRoute.LIST>>().params;
  const rows = list.map((row) => ({
    ...row,
    onPress() {
      // Back first: what the row opens then lies on the screen that asked.
      navigation.goBack();
      row.onPress?.();
    },
  }));
  return (
    <SettingsFrame {...header}>
      <RowCard rows={rows} />
    </SettingsFrame>
  );
}
