import { useId } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg';
import { useSelector } from 'react-redux';
import { getLampColor, useLampLight } from '#/control/lamps/useLampColor';
import { rgbToHex } from '#/core/colors/colorTexts';
import { getVanteriDevice } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { getDeviceConfigById } from '#/devices/products/deviceConfigSlice';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { isErrorDeviceConfig } from '#/devices/products/productConfig';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { usePower } from '../tiles/usePower';

interface TabBarGradientProps {
  /** Of the selected tab. */
  index: number;
  style?: StyleProp<ViewStyle>;
}

/** Lights the selected tab like the partner's shield, fading to white towards the other tabs. */
export function TabBarGradient({ index, style }: TabBarGradientProps) {
  const [styles] = useTheme(sheet);
  const id = useId();
  const color = useShieldColor();
  const [start, end] = index === 0 ? [color, 'white'] : ['white', color];
  return (
    <View style={[styles.box, style, index === 0 ? styles.first : styles.other]}>
      <Svg width="100%" height="100%">
        <Defs>
          <LinearGradient id={id} x1="0" y1="0" x2="1" y2="1">
            <Stop offset="0" stopColor={start} />
            <Stop offset="1" stopColor={end} />
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${id})`} />
      </Svg>
    </View>
  );
}

function useShieldColor(): string {
  const shield = useSelector(getVanteriDevice)[0];
  const config = useSelector(getDeviceConfigById(shield?.productId));
  // The state of a device without a usable configuration can't be read.
  const localDeviceId = (!isErrorDeviceConfig(config) && shield?.localDeviceId) || '';
  const light = useLampLight(localDeviceId);
  if (usePower(localDeviceId) !== DevicePowerStatus.ON) return 'white';
  const mode = light.mode === LampColorMode.SCENE ? LampColorMode.SCENE : LampColorMode.RGB;
  return rgbToHex(getLampColor(light, mode), 'white');
}

const sheet = createThemedStyles(() => ({
  box: { flex: 1, overflow: 'hidden' },
  first: { borderTopRightRadius: 0, borderBottomRightRadius: 0 },
  other: { borderTopLeftRadius: 0, borderBottomLeftRadius: 0 },
}));
