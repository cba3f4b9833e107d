import type { ReactNode } from 'react';
import { type LayoutChangeEvent, type StyleProp, View, type ViewStyle } from 'react-native';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

interface BoxProps {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  onLayout?(event: LayoutChangeEvent): void;
}

export function Box({ children, style, onLayout }: BoxProps) {
  const [styles] = useTheme(sheet);
  return (
    <View style={[styles.box, style]} onLayout={onLayout}>
      {children}
    </View>
  );
}

const sheet = createThemedStyles(({ card, size }) => ({
  box: { flexDirection: 'row', padding: size.l, backgroundColor: card, borderRadius: 16 },
}));
