import type { ReactElement } from 'react';
import { FlatList, RefreshControl } from 'react-native';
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
  initialNumToRender?: number;
}

/** Tiles that a tall phone shows at once; all others are drawn when these can be seen. */
const SCREENFUL = 8;

const inList = { sliderTouchControl: true };
const keyOf = (entity: Entity) => (isDevice(entity) ? entity.localDeviceId : entity.id);

/** One tile below the other; pulled down, the list asks the devices anew. */
export function EntityList({ entities, onRefresh, header, initialNumToRender = SCREENFUL }: EntityListProps) {
  const [styles, { text, card }] = useTheme(sheet);
  return (
    <ListContext value={inList}>
      <FlatList
        data={entities}
        keyExtractor={keyOf}
        renderItem={renderTile}
        initialNumToRender={initialNumToRender}
        ListHeaderComponent={header}
        // Small portions, so that no frame is lost to them while the list scrolls.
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
