/*
 * Stacks the parts of a status view and puts the same gap, taken from the theme, between them.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

export function AlexaStatusViewContainer({ children }: { children: ReactNode }) {
  const [styles] = useTheme(sheet);
  return <View style={styles.container}>{children}</View>;
}

const sheet = createThemedStyles(({ size }) => ({ container: { gap: size.l } }));
