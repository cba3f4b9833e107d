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

/** The height of a lamp's tile with its distance, and what the home shows above and below its list. */
const TILE = 108;
const AROUND_LIST = 209;

const inList = { sliderTouchControl: true };
const keyOf = (entity: Entity) => (isDevice(entity) ? entity.localDeviceId : entity.id);

/** One tile below the other; pulled down, the list asks the devices anew. */
export function EntityList({ entities, onRefresh, header }: EntityListProps) {
  const [styles, { text, card }] = useTheme(sheet);
  // All other tiles are drawn when these can be seen.
  const screenful = Math.max(1, Math.ceil((useWindowDimensions().height - AROUND_LIST) / TILE));
  return (
    <ListContext value={inList}>
      <FlatList
        data={entities}
        keyExtractor={keyOf}
        renderItem={renderTile}
        initialNumToRender={screenful}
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
