import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { ComponentProps, ReactNode } from 'react';
import type { AppScreens } from '#/core/navigation/navigation';
import { ModalRoute, type SettingRoute } from '#/core/navigation/routes';
import { useIsRemoved } from '#/devices/useIsRemoved';
import { Header } from '#/ui/Header';
import type { ListItemProps } from '#/ui/ListItem';
import { backHeader, type HeaderConfig, preDefinedHeaderCombinations } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { RowCard } from '#/ui/RowCard';

interface Row extends ListItemProps {
  /** The id of the record that this row shows. The row disappears when that record is removed. */
  recordId?: string;
}

interface Choice {
  header: ComponentProps<typeof Header>;
  list: Row[];
  renderBottomEl?(): ReactNode;
}

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.LIST]: Choice;
    [SettingRoute.LIST]: Choice;
  }
}

type ListRoute = typeof ModalRoute.LIST | typeof SettingRoute.LIST;

const closeIcon: HeaderConfig = {
  variant: 'leftElementOnly',
  element: preDefinedHeaderCombinations.standardClose,
};

/** Shows the rows from the route's parameters, and lets the user pick one. */
export function ListScreen() {
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const { name, params } = useRoute<RouteProp<AppScreens, ListRoute>>();
  const { header, list, renderBottomEl } = params;
  const isGone = useIsRemoved();
  const offered = list.filter(({ recordId }) => recordId === undefined || !isGone(recordId));
  const rows = offered.map(({ recordId: _, ...row }) => ({
    ...row,
    onPress() {
      if (!navigation.isFocused()) return; // a second press while the list is closing
      // Closes the list first, so that a screen opened by the row replaces it.
      navigation.goBack();
      row.onPress?.();
    },
  }));
  return (
    <ModalLayout
      headerConfig={name === ModalRoute.LIST ? closeIcon : backHeader}
      screenBehavior={preDefinedScreenBehaviorCombinations.scroll}
    >
      <Header {...header} />
      <RowCard rows={rows} />
      {renderBottomEl?.()}
    </ModalLayout>
  );
}
