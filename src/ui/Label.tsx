import { Text, type TextProps } from 'react-native';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';
import { Fonts } from './theme/typography';

export interface LabelProps extends TextProps {
  text?: string;
  secondary?: boolean;
  small?: boolean;
  subLabel?: boolean;
}

export function Label({ text, style, secondary, small, subLabel, ...rest }: LabelProps) {
  const [styles] = useTheme(sheet);
  return (
    <Text
      {...rest}
      style={[
        styles.label,
        secondary && styles.secondary,
        small && styles.small,
        subLabel && styles.subLabel,
        style,
      ]}
    >
      {text}
    </Text>
  );
}

const sheet = createThemedStyles(({ text: color }) => ({
  label: { ...Fonts.label, color },
  secondary: { ...Fonts.labelSecondary, color },
  small: { fontSize: 14 },
  subLabel: { ...Fonts.subLabel, color },
}));
