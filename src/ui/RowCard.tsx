import type { ReactNode } from 'react';
import { Box } from './Box';
import { ListItem, type ListItemProps } from './ListItem';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';

interface RowCardProps {
  rows: readonly ListItemProps[];
  /** Content that belongs to the last row, and is shown below it. */
  children?: ReactNode;
}

export function RowCard({ rows, children }: RowCardProps) {
  const [styles] = useTheme(sheet);
  return (
    <Box style={styles.card}>
      {rows.map((row, index) => (
        <ListItem key={index} divider={index < rows.length - 1} {...row} style={[styles.row, row.style]} />
      ))}
      {children}
    </Box>
  );
}

const sheet = createThemedStyles(() => ({
  card: { flexDirection: 'column', padding: 0 },
  // The card's colour may be translucent, so the rows must not add a second layer of it.
  row: { backgroundColor: 'transparent' },
}));
