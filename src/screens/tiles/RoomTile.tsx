import { useSelector } from 'react-redux';
import { useGroupConnectionStatus } from '#/control/groups/useGroupConnectionStatus';
import { BrightnessGroupControl } from '#/control/lamps/BrightnessGroupControl';
import { useGroupColorByColorMode } from '#/control/lamps/useGroupColorByColorMode';
import { StatusGroupControl } from '#/control/status/StatusGroupControl';
import { rgbToHex } from '#/core/colors/colorTexts';
import { navigate } from '#/core/navigation/navigation';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';
import { isLight } from '#/devices/products/productConfigs/localConfigs';
import { getRoomById, type Room } from '#/devices/roomsSlice';
import { RoundIcon } from '#/ui/RoundIcon';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TileFrame, type TileProps, TileStrip } from './TileFrame';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [DeviceSettingsRoute.ROOM_SETTINGS]: { entityId: string };
  }
}

interface RoomTileProps extends TileProps {
  room: Room;
}

export function RoomTile({ room, onPress, ...frame }: RoomTileProps) {
  const devices = useSelector(getRoomById(room.id))?.devices ?? [];
  const connectionStatus = useGroupConnectionStatus({ devices });
  const hasLights = devices.some(isLight);
  return (
    <TileFrame
      {...frame}
      name={room.name}
      onPress={devices.length > 0 ? onPress : getSettingsOpener(room.id)}
      picture={<RoomPicture room={room} hasLights={hasLights} />}
      control={hasLights && <StatusGroupControl entityId={room.id} connectionStatus={connectionStatus} />}
      strip={
        hasLights && (
          <TileStrip>
            <BrightnessGroupControl entityId={room.id} isOnTileEdge />
          </TileStrip>
        )
      }
    />
  );
}

/** Returns the press handler for an empty room. It opens the room's settings, where the user can add devices. */
const getSettingsOpener = (entityId: string) =>
  hasScreen(DeviceSettingsRoute.ROOM_SETTINGS)
    ? () => navigate(DeviceSettingsRoute.ROOM_SETTINGS, { entityId })
    : undefined;

function RoomPicture({ room, hasLights }: { room: Room; hasLights: boolean }) {
  const [styles, { icon, drawLight }] = useTheme(sheet);
  const color = rgbToHex(useGroupColorByColorMode(room.id));
  return (
    <RoundIcon
      secondary
      icon={room.icon}
      wrapperSize={50}
      iconSize={46}
      iconColor={(hasLights && drawLight(color)) || icon.border}
      iconFillColor={icon.fill}
      style={styles.disc}
    />
  );
}

const sheet = createThemedStyles(() => ({ disc: { backgroundColor: 'transparent' } }));
