import type { TextProps } from 'react-native';

/** Makes a piece of running text a link that a keyboard reaches and works too. */
export const pressableText = (onPress: () => void, label?: string, hint?: string): TextProps => ({
  accessibilityRole: 'link',
  accessibilityLabel: label,
  accessibilityHint: hint,
  onPress,
  ...{
    onKeyDown: (event: { key: string }) => {
      if (event.key === 'Enter') onPress();
    },
  },
});
