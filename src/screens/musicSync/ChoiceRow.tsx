/*
 * Gives rows of choices a common look: at least 64 px high, without padding at the sides, and with
 * a gap after the element on the left.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { ListItem, type ListItemProps } from '#/ui/ListItem';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

export function ChoiceRow(props: ListItemProps) {
  const [styles] = useTheme(sheet);
  // The divider and the style come after the spread, so they replace those of the caller.
  return <ListItem {...props} dividerProps={{ matchParentWidth: true }} style={styles.row} />;
}

export function LeftElement({ children }: { children: ReactNode }) {
  const [styles] = useTheme(sheet);
  return <View style={styles.left}>{children}</View>;
}

const sheet = createThemedStyles(({ size }) => ({
  row: { minHeight: 64, paddingHorizontal: 0 },
  left: { marginRight: size.l },
}));
