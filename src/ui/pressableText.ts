import type { TextProps } from 'react-native';

/** Returns props that make part of a text a link, which also works with the keyboard. */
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
