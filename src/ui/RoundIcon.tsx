/*
 * Shows the icon of a room or a scene in the middle of a coloured disc. The disc takes the primary
 * colour, or the card colour if it is `secondary`, and the icon's colour changes along with it to
 * match. Remaining props reach the icon after these defaults, so a caller can still set its own
 * `iconColor`.
 */
import { type StyleProp, View, type ViewStyle } from 'react-native';
import type { IconProps } from '#/icons';
import { getIconById } from './roundIcons';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

interface RoundIconProps extends Omit<IconProps, 'size' | 'style'> {
  /** The icon id of a room or a scene. */
  icon?: string;
  wrapperSize?: number;
  iconSize?: number;
  secondary?: boolean;
  style?: StyleProp<ViewStyle>;
}

export function RoundIcon({ icon, wrapperSize = 40, iconSize, secondary, style, ...rest }: RoundIconProps) {
  const [styles, { text, button }] = useTheme(sheet);
  const Icon = getIconById(icon);
  return (
    <View
      style={[styles.disc, { width: wrapperSize, height: wrapperSize }, secondary && styles.secondary, style]}
    >
      <Icon size={iconSize} iconColor={secondary ? text : button.text} {...rest} />
    </View>
  );
}

/**
 * The radius of 50 gives a full circle up to a `wrapperSize` of 100; a larger disc would get
 * straight edges.
 */
const sheet = createThemedStyles(({ primary, card }) => ({
  disc: {
    alignItems: 'center',
    justifyContent: 'center',
    padding: 10,
    borderRadius: 50,
    backgroundColor: primary,
  },
  secondary: { backgroundColor: card },
}));
