import { memo } from 'react';
import { View } from 'react-native';
import { ConnectionStatus } from '#/communication/connections/connection';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { BrightnessControl } from '#/control/lamps/BrightnessControl';
import { useLampColor } from '#/control/lamps/useLampColor';
import { hexToRGB, rgbToHex } from '#/core/colors/colorTexts';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { RoutineDebugView } from '#/screens/debug/RoutineDebugView';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { DeviceStatusIcon } from './DeviceStatusIcon';
import type { DeviceTileProps } from './LampTile';
import { LiftmyGlowLogo } from './LiftmyGlowLogo';
import { borderOpacity, useShieldOpacity } from './shieldOpacity';
import { TileFrame, TileStrip } from './TileFrame';
import { usePower } from './usePower';

export const LedShieldTile = memo(function LedShieldTile({ entity, ...frame }: DeviceTileProps) {
  const { localDeviceId, productId, name = '' } = entity;
  return (
    <TileFrame
      {...frame}
      name={name}
      borderColor={useBorderGlow(localDeviceId)}
      picture={<LedShieldTileLeftIcon localDeviceId={localDeviceId} />}
      control={<DeviceStatusIcon localDeviceId={localDeviceId} productId={productId} />}
      strip={
        <TileStrip>
          <BrightnessControl localDeviceId={localDeviceId} isOnTileEdge />
        </TileStrip>
      }
    >
      <RoutineDebugView localDeviceId={localDeviceId} />
    </TileFrame>
  );
});

/** The tile's border shines like the shield, the brighter the clearer. */
function useBorderGlow(localDeviceId: string): string | undefined {
  const isConnected = useDeviceConnectionStatus(localDeviceId) === ConnectionStatus.connected;
  const isOn = usePower(localDeviceId) === DevicePowerStatus.ON;
  const color = rgbToHex(useLampColor(localDeviceId));
  const opacity = useShieldOpacity(localDeviceId, borderOpacity);
  return isConnected && isOn && color ? hexToRGB(color, opacity) : undefined;
}

/** The partner's logo, lit like the shield. */
export function LedShieldTileLeftIcon({ localDeviceId }: { localDeviceId: string }) {
  const [styles, { white }] = useTheme(sheet);
  const connectionStatus = useDeviceConnectionStatus(localDeviceId);
  const light = rgbToHex(useLampColor(localDeviceId));
  const power = usePower(localDeviceId);
  const { connected, offline, unreachable } = ConnectionStatus;
  const isAway = connectionStatus === offline || connectionStatus === unreachable;
  const isKnown = isAway || (connectionStatus === connected && power !== undefined);
  const isLit = connectionStatus === connected && power === DevicePowerStatus.ON;
  return (
    <View style={styles.picture}>
      <View style={styles.logo}>
        <LiftmyGlowLogo
          localDeviceId={localDeviceId}
          color={isAway ? 'white' : isLit ? light : white}
          connectionStatus={isKnown ? connectionStatus : undefined}
        />
      </View>
    </View>
  );
}

const sheet = createThemedStyles(() => ({
  /** As large as the pictures of the other tiles. */
  picture: { width: 40, height: 50, alignItems: 'center', justifyContent: 'center' },
  logo: { transform: [{ scale: 0.42 }] },
}));
