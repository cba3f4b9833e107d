import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { Header } from '#/ui/Header';
import { preDefinedHeaderCombinations } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { sceneIcons } from '#/ui/roundIcons';
import { IconsView } from '../IconsView';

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
    <ModalLayout
      headerConfig={{ variant: 'leftElementOnly', element: preDefinedHeaderCombinations.standardClose }}
      screenBehavior={preDefinedScreenBehaviorCombinations.scroll}
    >
      <Header
        center
        overline={t('scene:overline')}
        headline={t('air_puvra:select_icon')}
        paragraph={t('air_puvra:select_icon_paragraph')}
      />
      <IconsView
        icons={sceneIcons}
        selectedIcon={params.selectedIcon}
        onSelect={(icon) => {
          if (!navigation.isFocused()) return;
          params.setSelectedIcon?.(icon);
          navigation.goBack();
        }}
      />
    </ModalLayout>
  );
}
