import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { Slider } from '#/control/lamps/Slider';
import { MAXIMUM_TEMP_VALUE } from '#/core/colors/colors';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import type { ColorViewProps } from './RGBView';

const whites = [
  { channel: 'warmWhite', name: 'effect:warm_white', start: '#FBC490', end: '#FAB069' },
  { channel: 'coldWhite', name: 'effect:cold_white', start: '#FFFFFF', end: '#BBD6FF' },
] as const;

/** A slider for each of the white channels. */
export function TemperatureView({ shown, onMove, onChoose }: ColorViewProps) {
  const { t } = useTranslation();
  const [styles, { white, black, brightness }] = useTheme(sheet);
  return (
    <View style={styles.whites}>
      {whites.map(({ channel, name, start, end }) => (
        <View key={channel}>
          <Label secondary text={t(name)} style={styles.label} />
          <Slider
            accessibilityLabel={t(name)}
            value={shown[channel]}
            min={0}
            max={MAXIMUM_TEMP_VALUE}
            gradientStart={start}
            gradientEnd={end}
            // The value is shown on the filled part, which is light in every theme.
            valueStyle={{ color: black }}
            sliderColors={{ knob: white, knobBorder: brightness }}
            onChange={(value) => onMove({ [channel]: value })}
            onRelease={(value) => onChoose({ [channel]: value })}
          />
        </View>
      ))}
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  whites: { gap: size.l, paddingVertical: size.m },
  label: { marginBottom: size.m },
}));
