/*
 * Draws a line in the theme's border colour. Its position is absolute, so it takes no space from
 * its siblings.
 */
import { View } from 'react-native';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

export interface DividerProps {
  /**
   * Without this, the line is inset on both sides by the theme's `size.l`.
   */
  matchParentWidth?: boolean;
}

/** A line along the bottom of its parent. */
export function Divider({ matchParentWidth }: DividerProps) {
  const [styles] = useTheme(sheet);
  return <View style={[styles.line, !matchParentWidth && styles.inset]} />;
}

const sheet = createThemedStyles(({ border, size }) => ({
  line: { position: 'absolute', bottom: 0, left: 0, right: 0, height: 1, backgroundColor: border },
  inset: { marginHorizontal: size.l },
}));
