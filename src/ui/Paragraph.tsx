/*
 * Renders text in the theme's paragraph style, with optional flags for centring and for a smaller,
 * quiet, uppercase variant. The caller's `style` is applied last, so it can override the flags as
 * well as the base style.
 */
import { Text, type TextProps } from 'react-native';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';
import { Fonts } from './theme/typography';

export interface ParagraphProps extends TextProps {
  text?: string;
  center?: boolean;
  secondary?: boolean;
}

export function Paragraph({ text, children, center, secondary, style, ...rest }: ParagraphProps) {
  const [styles] = useTheme(sheet);
  return (
    <Text {...rest} style={[styles.paragraph, center && styles.center, secondary && styles.secondary, style]}>
      {text}
      {children}
    </Text>
  );
}

/**
 * `secondary` replaces the colour and may replace the size set by `paragraph`, so it has to come
 * later in the style array.
 */
const sheet = createThemedStyles(({ text, quiet }) => ({
  paragraph: { ...Fonts.paragraph, color: text },
  center: { textAlign: 'center' },
  secondary: { textTransform: 'uppercase', color: quiet, fontSize: 11 },
}));
