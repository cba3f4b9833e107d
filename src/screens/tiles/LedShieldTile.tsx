import { memo } from 'react';
import { ConnectionStatus } from '#/communication/connections/connection';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { BrightnessControl } from '#/control/lamps/BrightnessControl';
import { useLampColor } from '#/control/lamps/useLampColor';
import { useDeviceStateSelector } from '#/control/useDeviceState';
import { hexToRGB, rgbToHex } from '#/core/colors/colorTexts';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { BrightnessTraitId, StatusTraitId } from '#/devices/products/traitIds';
import { RoutineDebugView } from '#/screens/debug/RoutineDebugView';
import { createThemedStyles, defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { DeviceStatusIcon } from './DeviceStatusIcon';
import type { DeviceTileProps } from './LampTile';
import { LiftmyGlowLogo } from './LiftmyGlowLogo';
import { readPower } from './readPower';
import { TileFrame, TileStrip } from './TileFrame';

const RESIDUARY = 109;

export const LedShieldTile = memo(function LedShieldTile({ entity, ...frame }: DeviceTileProps) {
  const { localDeviceId, productId, name = '' } = entity;
  const [styles, { primary }, { id: themeId }] = useTheme(sheet);
  const glow = useBorderGlow(localDeviceId);
  const isPartnerTheme = themeId === ThemeVariants.VANTERI;
  return (
    <TileFrame
      {...frame}
      name={name}
      frameStyle={[styles.frame, { borderColor: frame.isActive ? primary : glow }]}
      cardStyle={isPartnerTheme && styles.partnerCard}
      picture={<LedShieldTileLeftIcon localDeviceId={localDeviceId} />}
      control={<DeviceStatusIcon localDeviceId={localDeviceId} productId={productId} />}
      strip={
        <TileStrip style={[styles.strip, !isPartnerTheme && styles.roundStrip]}>
          <BrightnessControl localDeviceId={localDeviceId} residuary={RESIDUARY} />
        </TileStrip>
      }
    >
      <RoutineDebugView localDeviceId={localDeviceId} />
    </TileFrame>
  );
});

/** The tile's border shines like the shield, the brighter the clearer. */
function useBorderGlow(localDeviceId: string): string {
  const color = rgbToHex(useLampColor(localDeviceId));
  const power = readPower(useDeviceStateSelector(localDeviceId, StatusTraitId));
  const brightness = useDeviceStateSelector<{ percentage?: unknown }>(localDeviceId, BrightnessTraitId, {
    percentage: 1,
  });
  if (power !== DevicePowerStatus.ON || !color) return 'transparent';
  return hexToRGB(color, borderOpacity(brightness.percentage));
}

/** Also a dim light shows; what says 0 % shines a little. */
export function borderOpacity(percentage: unknown): number {
  const opacity = Number(percentage || 10) / 100;
  if (Number.isNaN(opacity)) return 0.8;
  return opacity < 0.9 ? opacity + (0.9 - opacity) * 0.7 : opacity;
}

/** The partner's logo, lit like the shield. */
export function LedShieldTileLeftIcon({ localDeviceId }: { localDeviceId: string }) {
  const [, { white }] = useTheme(defaultStyleSheetFactory);
  const connectionStatus = useDeviceConnectionStatus(localDeviceId);
  const light = rgbToHex(useLampColor(localDeviceId));
  const power = readPower(useDeviceStateSelector(localDeviceId, StatusTraitId));
  const { connected, offline, unreachable } = ConnectionStatus;
  const isAway = connectionStatus === offline || connectionStatus === unreachable;
  const isKnown = isAway || (connectionStatus === connected && power !== undefined);
  const isLit = connectionStatus === connected && power === DevicePowerStatus.ON;
  return (
    <LiftmyGlowLogo
      localDeviceId={localDeviceId}
      color={isAway ? 'white' : isLit ? light : white}
      connectionStatus={isKnown ? connectionStatus : undefined}
    />
  );
}

const sheet = createThemedStyles(({ size }) => ({
  frame: { borderWidth: 2 },
  partnerCard: {
    borderBottomLeftRadius: size.borderRadius + 2,
    borderBottomRightRadius: size.borderRadius + 2,
  },
  strip: { borderRadius: size.borderRadius, borderTopRightRadius: 0 },
  roundStrip: { borderBottomLeftRadius: size.borderRadius + 10 },
}));
