/*
 * Lets the user pick an icon for a scene. The params supply the current icon and an optional
 * callback, which receives the chosen icon just before the screen closes.
 */
import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { sceneIcons } from '#/ui/roundIcons';
import { IconChoice } from '../IconChoice';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.SELECT_SCENE_ICON]: { selectedIcon: string; setSelectedIcon?(icon: string): void };
  }
}

export function SelectSceneIconScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.SELECT_SCENE_ICON>>();
  return (
    <IconChoice
      overline={t('scene:overline')}
      icons={sceneIcons}
      selectedIcon={params.selectedIcon}
      onSelect={(icon) => {
        // Ignores a press while the screen is already closing, which would otherwise report an
        // icon twice and go back one screen too far.
        if (!navigation.isFocused()) return;
        params.setSelectedIcon?.(icon);
        navigation.goBack();
      }}
    />
  );
}
