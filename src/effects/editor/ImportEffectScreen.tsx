import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { StyleSheet, View } from 'react-native';
import { SceneTile } from '#/control/lamps/SceneTile';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { scenes } from '#/devices/effects/effectsSlice';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { type HeaderConfig, preDefinedHeaderCombinations } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.IMPORT_EFFECT]: {
      handleSelectScene(sceneId: number): void;
      /** Offers the scenes for colour lamps. */
      isAllDevicesRgb?: boolean;
      /** Else those for LED shields; without either, those for white lamps. */
      someDevicesLedShield?: boolean;
    };
  }
}

/** Chooses one of the scenes that came with the app as the beginning of a new effect. */
export function ImportEffectScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { params } = useRoute<RouteProp<AppScreens, typeof ModalRoute.IMPORT_EFFECT>>();
  const { handleSelectScene, isAllDevicesRgb, someDevicesLedShield } = params;
  const family = isAllDevicesRgb ? 'rgb_cwww' : someDevicesLedShield ? 'rgb' : 'cwww';
  const [selectedId, setSelectedId] = useState<number>();

  const headerConfig = useMemo<HeaderConfig>(() => {
    const importScene = () => {
      if (selectedId === undefined) return;
      handleSelectScene(selectedId);
      navigation.goBack();
    };
    const button = (
      <Button size="s" text={t('common:import')} disabled={selectedId === undefined} onPress={importScene} />
    );
    return {
      variant: 'leftAndRightElement',
      elements: {
        left: preDefinedHeaderCombinations.standardClose,
        right: { type: 'custom', component: button },
      },
    };
  }, [t, selectedId, handleSelectScene, navigation]);

  return (
    <ModalLayout headerConfig={headerConfig} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header center overline={t('effect:import_effect')} headline={t('effect:select_effect')} />
      <View style={styles.grid}>
        {scenes
          .filter((scene) => scene[family])
          .map((scene) => (
            <SceneTile
              key={scene.id}
              scene={scene}
              isActive={scene.id === selectedId}
              onPress={({ id }) => setSelectedId(id)}
            />
          ))}
      </View>
    </ModalLayout>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between' },
});
