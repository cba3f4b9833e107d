import type { ReactElement } from 'react';
import { FlatList, RefreshControl, useWindowDimensions } from 'react-native';
import { isDevice } from '#/devices/devicesSlice';
import { ListContext } from '#/ui/scroll/ListContext';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { DeviceWidget } from '../widgets/DeviceWidget';
import type { Entity } from '../widgets/widgetProps';

interface EntityListProps {
  entities: readonly Entity[];
  onRefresh(): void;
  header?: ReactElement;
}

/** The height of a lamp's tile with its margin, in pixels. */
const TILE_HEIGHT = 108;
const HEIGHT_AROUND_LIST = 209;

const listContext = { sliderTouchControl: true };
const keyOf = (entity: Entity) => (isDevice(entity) ? entity.localDeviceId : entity.id);

export function EntityList({ entities, onRefresh, header }: EntityListProps) {
  const [styles, { text, card }] = useTheme(sheet);
  // Only the tiles that fit on the screen are part of the first render.
  const visibleTiles = Math.max(
    1,
    Math.ceil((useWindowDimensions().height - HEIGHT_AROUND_LIST) / TILE_HEIGHT),
  );
  return (
    <ListContext value={listContext}>
      <FlatList
        data={entities}
        keyExtractor={keyOf}
        renderItem={renderTile}
        initialNumToRender={visibleTiles}
        ListHeaderComponent={header}
        // Small batches, so that rendering them doesn't drop frames while the list scrolls.
        maxToRenderPerBatch={3}
        updateCellsBatchingPeriod={16}
        windowSize={9}
        showsVerticalScrollIndicator={false}
        contentContainerStyle={styles.content}
        refreshControl={
          <RefreshControl
            refreshing={false}
            onRefresh={onRefresh}
            tintColor={text}
            progressBackgroundColor={card}
          />
        }
      />
    </ListContext>
  );
}

const renderTile = ({ item }: { item: Entity }) => <DeviceWidget entity={item} />;

const sheet = createThemedStyles(({ size }) => ({
  content: { paddingHorizontal: TILE_SPACING / 2, paddingTop: size.m, paddingBottom: size.l },
}));
