import { useTranslation } from 'react-i18next';
import { Animated, Easing, useWindowDimensions } from 'react-native';
import type { Effect } from '#/devices/effects/effect';
import { AirPuvraSceneIcon } from '#/icons';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts, ibmWeights } from '#/ui/theme/typography';
import { getSquareSide } from '#/ui/tileSpacing';
import { useProgress } from '#/ui/useProgress';
import { getScenarioName } from './getScenarioName';

interface SelectScenarioTileProps {
  scenario: Effect;
  isActive?: boolean;
  onPress(scenario: Effect): void;
}

/** Two tiles fit in a row. */
export function SelectScenarioTile({ scenario, isActive = false, onPress }: SelectScenarioTileProps) {
  const { t } = useTranslation();
  const [styles, { primary, card, text, button }] = useTheme(sheet);
  const side = getSquareSide(useWindowDimensions().width);
  const progress = useProgress(isActive, 600, Easing.linear);
  const between = (inactive: string, active: string) =>
    progress.interpolate({ inputRange: [0, 1], outputRange: [inactive, active] });
  const color = between(text, button.text);
  const name = getScenarioName(scenario.label, t);

  return (
    <Touchable
      accessibilityHint={t('spoken:activates', { name })}
      selected={isActive}
      onPress={() => onPress(scenario)}
      style={styles.tile}
    >
      <Animated.View
        style={[styles.square, { width: side, height: side, backgroundColor: between(card, primary) }]}
      >
        <AirPuvraSceneIcon icon={scenario.icon} size={40} animatedColor={color} />
        <Animated.Text numberOfLines={2} style={[styles.name, { color }]}>
          {name}
        </Animated.Text>
        <Animated.Text style={[styles.duration, { color }]}>{`${scenario.duration ?? 0} min.`}</Animated.Text>
      </Animated.View>
    </Touchable>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  tile: { marginBottom: size.l, borderRadius: size.l },
  square: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: size.s,
    paddingHorizontal: size.m,
    borderRadius: size.l,
  },
  name: { ...Fonts.label, textAlign: 'center' },
  duration: { ...Fonts.subLabel, ...ibmWeights.semibold },
}));
