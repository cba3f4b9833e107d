import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useSelector } from 'react-redux';
import { getLampColor, useLampLight } from '#/control/lamps/useLampColor';
import { rgbToHex } from '#/core/colors/colorTexts';
import { getVanteriDevice } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { Gradient } from '#/ui/Gradient';
import { usePower } from '../tiles/usePower';

interface TabBarGradientProps {
  /** The index of the selected tab. */
  index: number;
  style?: StyleProp<ViewStyle>;
}

/** Gives the selected tab the colour of the user's LED shield, fading to white towards the other tabs. */
export function TabBarGradient({ index, style }: TabBarGradientProps) {
  const color = useShieldColor();
  const [start, end] = index === 0 ? [color, 'white'] : ['white', color];
  return (
    <View style={[styles.box, style, index === 0 ? styles.first : styles.other]}>
      <Gradient start={start} end={end} isDiagonal />
    </View>
  );
}

function useShieldColor(): string {
  const localDeviceId = useSelector(getVanteriDevice)[0]?.localDeviceId ?? '';
  const light = useLampLight(localDeviceId);
  if (usePower(localDeviceId) !== DevicePowerStatus.ON) return 'white';
  const mode = light.mode === LampColorMode.SCENE ? LampColorMode.SCENE : LampColorMode.RGB;
  return rgbToHex(getLampColor(light, mode), 'white');
}

const styles = StyleSheet.create({
  box: { flex: 1, overflow: 'hidden' },
  first: { borderTopRightRadius: 0, borderBottomRightRadius: 0 },
  other: { borderTopLeftRadius: 0, borderBottomLeftRadius: 0 },
});
