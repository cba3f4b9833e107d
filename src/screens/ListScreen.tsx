import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { ComponentProps, ReactNode } from 'react';
import type { AppScreens } from '#/core/navigation/navigation';
import { ModalRoute, type SettingRoute } from '#/core/navigation/routes';
import { useGone } from '#/devices/useGone';
import { Header } from '#/ui/Header';
import type { ListItemProps } from '#/ui/ListItem';
import { backHeader, type HeaderConfig, preDefinedHeaderCombinations } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { RowCard } from '#/ui/RowCard';

interface Row extends ListItemProps {
  /** The id of what it offers. Once that is gone, so is the row. */
  about?: string;
}

interface Choice {
  header: ComponentProps<typeof Header>;
  list: Row[];
  /** Draws what stands below the rows. */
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

/** Lets the user pick one of the rows that it is opened with. */
export function ListScreen() {
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const { name, params } = useRoute<RouteProp<AppScreens, ListRoute>>();
  const { header, list, renderBottomEl } = params;
  const isGone = useGone();
  const offered = list.filter(({ about }) => about === undefined || !isGone(about));
  const rows = offered.map(({ about: _, ...row }) => ({
    ...row,
    onPress() {
      if (!navigation.isFocused()) return; // a second press while the list slides away
      // Back first: what the row opens then lies on the screen that asked.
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
