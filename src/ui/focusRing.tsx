import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

/** The ring around what the keyboard is on, in a colour that stands out in every theme. */
export const useFocusRing = (): ViewStyle => useTheme(sheet)[0].ring;

/** For a row that fills its touch area: the same ring above its content, inside its edge. */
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
