import { memo } from 'react';
import { ConnectionStatus, isAway } from '#/communication/connections/connection';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { BrightnessControl } from '#/control/lamps/BrightnessControl';
import { useLampColor } from '#/control/lamps/useLampColor';
import { hexToRGB, rgbToHex } from '#/core/colors/colorTexts';
import { ThemeVariants } from '#/core/themes/themeVariants';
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
  const [styles, , { id: themeId }] = useTheme(sheet);
  const isPartner = themeId === ThemeVariants.VANTERI;
  return (
    <TileFrame
      {...frame}
      name={name}
      corners={isPartner && styles.partnerCorners}
      borderColor={useBorderGlow(localDeviceId)}
      picture={<LedShieldTileLeftIcon localDeviceId={localDeviceId} />}
      control={<DeviceStatusIcon localDeviceId={localDeviceId} productId={productId} />}
      strip={
        <TileStrip style={[styles.strip, !isPartner && styles.rounderStrip]}>
          <BrightnessControl localDeviceId={localDeviceId} />
        </TileStrip>
      }
    >
      <RoutineDebugView localDeviceId={localDeviceId} />
    </TileFrame>
  );
});

/** Returns the colour of the tile's border: the colour of the shield's light, more opaque the brighter it is. */
function useBorderGlow(localDeviceId: string): string | undefined {
  const isConnected = useDeviceConnectionStatus(localDeviceId) === ConnectionStatus.connected;
  const isOn = usePower(localDeviceId) === DevicePowerStatus.ON;
  const color = rgbToHex(useLampColor(localDeviceId));
  const opacity = useShieldOpacity(localDeviceId, borderOpacity);
  return isConnected && isOn && color ? hexToRGB(color, opacity) : undefined;
}

export function LedShieldTileLeftIcon({ localDeviceId }: { localDeviceId: string }) {
  const [, { white, drawLight }] = useTheme(sheet);
  const connectionStatus = useDeviceConnectionStatus(localDeviceId);
  const light = rgbToHex(useLampColor(localDeviceId));
  const power = usePower(localDeviceId);
  const isUnreachable = isAway(connectionStatus);
  const isConnected = connectionStatus === ConnectionStatus.connected;
  const isLit = isConnected && power === DevicePowerStatus.ON;
  return (
    <LiftmyGlowLogo
      localDeviceId={localDeviceId}
      color={isUnreachable ? 'white' : isLit ? drawLight(light) : white}
      connectionStatus={isUnreachable || (isConnected && power !== undefined) ? connectionStatus : undefined}
    />
  );
}

const sheet = createThemedStyles(({ size }) => ({
  partnerCorners: {
    borderBottomLeftRadius: size.borderRadius + 2,
    borderBottomRightRadius: size.borderRadius + 2,
  },
  strip: { borderRadius: size.borderRadius, borderTopRightRadius: 0 },
  rounderStrip: { borderBottomLeftRadius: size.borderRadius + 10 },
}));
