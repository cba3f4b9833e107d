import type { ReactElement } from 'react';
import { FlatList } from 'react-native';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TILE_SPACING } from '#/ui/tileSpacing';

interface ScheduleListProps<Item> {
  items: readonly Item[];
  renderRow(item: Item): ReactElement;
}

/** A scrolling list of routines, timers or automations, with one card for each. */
export function ScheduleList<Item extends { id: number | string }>(props: ScheduleListProps<Item>) {
  const [styles] = useTheme(sheet);
  return (
    <FlatList
      data={props.items}
      keyExtractor={({ id }) => String(id)}
      renderItem={({ item }) => props.renderRow(item)}
      showsVerticalScrollIndicator={false}
      contentContainerStyle={styles.content}
    />
  );
}

const sheet = createThemedStyles(({ size }) => ({
  content: {
    gap: TILE_SPACING / 2,
    paddingHorizontal: TILE_SPACING / 2,
    paddingTop: size.m,
    paddingBottom: size.l,
  },
}));
