import type { ReactNode } from 'react';
import { View, type ViewStyle } from 'react-native';
import { defaultStyleSheetFactory, useTheme } from '../theme/createThemedStyles';

/** The background of a screen. If the theme has a picture, it is the picture's main colour. */
export function Paper({ style, children }: { style?: ViewStyle; children: ReactNode }) {
  const [, { background, backgroundSecondary }] = useTheme(defaultStyleSheetFactory);
  return (
    <View style={{ backgroundColor: backgroundSecondary }}>
      <View style={[{ backgroundColor: background }, style]}>{children}</View>
    </View>
  );
}
