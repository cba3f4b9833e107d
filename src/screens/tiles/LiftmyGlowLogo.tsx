import { Image, StyleSheet, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { type ConnectionStatus, isAway } from '#/communication/connections/connection';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { getAppPicture } from '#/icons/appPictures';
import { partnerLogo } from '#/icons/partnerLogo';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { useThemeManager } from '#/ui/theme/themeManager';
import { glowOpacity, useShieldOpacity } from './shieldOpacity';
import { usePower } from './usePower';

const sizes = {
  s: {
    outline: { width: 67, height: 96 },
    picture: 'vanteri_logo',
    glow: { width: 80, height: 130, right: -5, bottom: -18 },
    blur: 3,
  },
  m: {
    outline: { width: partnerLogo.width, height: partnerLogo.height },
    picture: 'vanteri_logo_detail',
    glow: { width: 220, height: 340, right: -35, bottom: -46 },
    blur: 8,
  },
};

interface LiftmyGlowLogoProps {
  localDeviceId: string;
  /** The colour of the light. "white" means that the light is off. */
  color?: string;
  size?: keyof typeof sizes;
  connectionStatus?: ConnectionStatus;
}

/** Shows the logo of the partner brand on an LED shield, with the shield's light behind it. */
export function LiftmyGlowLogo({ localDeviceId, color, size = 's', connectionStatus }: LiftmyGlowLogoProps) {
  const [, { disabled }] = useTheme(defaultStyleSheetFactory);
  const { isDark } = useThemeManager();
  const power = usePower(localDeviceId);
  const opacity = useShieldOpacity(localDeviceId, glowOpacity);

  const isInReach = connectionStatus !== undefined && !isAway(connectionStatus);
  const isWhite = size === 'm' || isDark || (isInReach && power !== DevicePowerStatus.OFF);
  const { outline, picture, glow, blur } = sizes[size];

  return (
    <View style={[outline, styles.untouchable]}>
      {power === DevicePowerStatus.ON && color && color !== 'white' && (
        <Image
          source={getAppPicture(picture)}
          resizeMode="contain"
          blurRadius={blur}
          tintColor={color}
          style={[styles.glow, glow, { opacity }]}
        />
      )}
      {/* Without this view, the glow would be in front of the outline. */}
      <View>
        <Svg {...outline} viewBox={`0 0 ${partnerLogo.width} ${partnerLogo.height}`}>
          {partnerLogo.blades.map((blade) => (
            <Path key={blade} d={blade} fill={isWhite ? 'white' : disabled} />
          ))}
        </Svg>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  // The glow extends over the controls next to the logo, and must not block them.
  untouchable: { pointerEvents: 'none' },
  glow: { position: 'absolute' },
});
