import { type StyleProp, View, type ViewStyle } from 'react-native';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

interface IndicatorProps {
  count: number;
  activeIndex: number;
  size?: number;
  style?: StyleProp<ViewStyle>;
}

/** Dots that show which of several pages is open. */
export function Indicator({ count, activeIndex, size = 10, style }: IndicatorProps) {
  const [styles] = useTheme(sheet);
  return (
    <View style={[styles.row, style]}>
      {Array.from({ length: count }, (_, index) => (
        <View
          key={index}
          style={[
            styles.dot,
            { width: size, height: size, marginHorizontal: size / 2 },
            index === activeIndex && styles.active,
          ]}
        />
      ))}
    </View>
  );
}

const sheet = createThemedStyles(({ accent, disabled }) => ({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  dot: { borderRadius: 5, backgroundColor: disabled },
  active: { backgroundColor: accent },
}));
