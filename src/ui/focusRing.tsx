import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

/** The ring's colour is visible in every theme. */
export const useFocusRing = (): ViewStyle => useTheme(sheet)[0].ring;

/** A focus ring for rows and cards. It is inside their edge, in front of the content. */
export function RowFocusRing({ style }: { style?: StyleProp<ViewStyle> }) {
  const [styles] = useTheme(sheet);
  return (
    <View
      {...{ dataSet: { focusRing: '' } }}
      style={[StyleSheet.absoluteFill, styles.ring, styles.layer, style]}
    />
  );
}

const sheet = createThemedStyles(({ text }) => ({
  ring: { outlineColor: text, outlineOffset: 2 },
  layer: { pointerEvents: 'none', outlineOffset: -2 },
}));
