import { type RouteProp, useRoute } from '@react-navigation/native';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import type { AppScreens } from '#/core/navigation/navigation';
import type { RoomRoute } from '#/core/navigation/routes';
import { useLast } from '#/core/useLast';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import { isLight } from '#/devices/products/productConfigs/localConfigs';
import { getIdentTypeByProductId, IdentVariants } from '#/devices/products/productFamily';
import { getRoomById, type Room } from '#/devices/roomsSlice';
import { Label } from '#/ui/Label';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { ListContext } from '#/ui/scroll/ListContext';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TILE_SPACING } from '#/ui/tileSpacing';
import { DeviceListViewInRoom } from '../home/homeLists';
import { DeviceWidget } from '../widgets/DeviceWidget';
import { Name } from './header/Name';
import { createRoomHeader } from './settingsHeader';
import { useMutualWidgets } from './useMutualWidgets';

const standart = { type: 'standart' } as const;
const listContext = { sliderTouchControl: true };

/** Shows a room: one tile for all its lights, and below it a tile for each device. */
export function RoomsOverviewScreen() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { id } = useRoute<RouteProp<AppScreens, typeof RoomRoute.ROOM_OVERVIEW>>().params.room;
  const room = useLast(useSelector(getRoomById(id)));
  return (
    <ScreenLayout headerConfig={useMemo(() => createRoomHeader(id), [id])} screenBehavior={standart}>
      <View style={styles.list}>
        <DeviceListViewInRoom
          room={room}
          header={
            room && (
              <View style={styles.header}>
                <Name entity={room} style={styles.name} />
                <RoomLights room={room} />
                {room.devices.length > 0 && <Label secondary text={t('device:title')} style={styles.title} />}
              </View>
            )
          }
        />
      </View>
    </ScreenLayout>
  );
}

/** A tile for all lights of a room. It opens the same screen as the tile of a group. */
function RoomLights({ room }: { room: Room }) {
  const widgets = useMutualWidgets(room.devices);
  const group = useMemo((): DeviceGroup => ({ ...room, type: 'group' }), [room]);
  if (!widgets?.length || !room.devices.some(isLight)) return null;
  const shield = room.devices.find(
    ({ productId }) => getIdentTypeByProductId(productId) === IdentVariants.ledshield,
  );
  return (
    <ListContext value={listContext}>
      <DeviceWidget entity={group} refProductId={shield?.productId} />
    </ListContext>
  );
}

const sheet = createThemedStyles(({ quiet, size }) => ({
  name: { marginBottom: size.l },
  title: { fontSize: 14, color: quiet },
  /** Removes the list's space above the first tile, so that the header starts at the top. */
  header: { marginTop: -size.m, marginBottom: size.s + size.m },
  /** Cancels the list's own horizontal padding, because the screen already has one. */
  list: { flex: 1, marginHorizontal: -TILE_SPACING / 2 },
}));
