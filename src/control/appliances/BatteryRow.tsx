/*
 * Draws a battery icon beside its text in one row. Level, text and variant arrive finished as a
 * reading, so the row itself only adds theme colours and spacing.
 */
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { Battery } from '#/icons';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import type { BatteryReading } from './batteryReading';

export interface BatteryRowStyle {
  containerStyle?: StyleProp<ViewStyle>;
}

/**
 * containerStyle comes last in the style list, so a caller can override the row's own direction,
 * alignment and gap.
 */
export function BatteryRow({ level, text, variant, containerStyle }: BatteryReading & BatteryRowStyle) {
  const [styles, colors] = useTheme(sheet);
  return (
    <View style={[styles.row, containerStyle]}>
      <Battery
        variant={variant}
        percentage={level}
        iconColor={colors.text}
        errorColor={colors.error}
        primaryColor={colors.primary}
        illustratorColor={colors.illustrator}
      />
      <Label text={text} style={styles.text} />
    </View>
  );
}

const sheet = createThemedStyles(({ text: color, size }) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: size.m },
  text: { ...Fonts.titleSmall, color },
}));
