import { useNavigation } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { COMPLETED, getColorFilters, SEARCH } from '#/animations';
import { AnimationView } from '#/animations/AnimationView';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

/** The longest time a strip needs to measure its length, in milliseconds. It doesn't report when it has finished. */
const DETECTION_MS = 2000;

export function LedBandixLengthDetectionScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const [styles, colors] = useTheme(sheet);
  const [isDone, setIsDone] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsDone(true), DETECTION_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <ScreenLayout headerConfig={backHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header
        center
        overline={t('length_detection:overline')}
        headline={t(isDone ? 'length_detection:headline_done' : 'length_detection:headline')}
        paragraph={t(isDone ? 'length_detection:detection_done' : 'length_detection:detection_in_progress')}
      />
      <View style={styles.picture}>
        <AnimationView
          key={String(isDone)}
          source={isDone ? COMPLETED : SEARCH}
          colorFilters={getColorFilters(isDone ? 'COMPLETED' : 'SEARCH', colors)}
          style={styles.animation}
        />
      </View>
      {isDone && <Button text={t('common:next')} onPress={() => navigation.goBack()} />}
    </ScreenLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  picture: { flex: 1, alignItems: 'center', justifyContent: 'center', paddingVertical: size.xl },
  animation: { width: 208, height: 208 },
}));
