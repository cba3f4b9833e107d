import { View } from 'react-native';
import { ColorPicker } from '#/control/lamps/ColorPicker';
import { hexToRgb, rgbToHex } from '#/core/colors/colorTexts';
import type { ColorViewProps } from './RGBView';

/** A wheel of all colours; brightness is no matter of it. */
export const ColorWheelView = ({ shown, onChoose }: Pick<ColorViewProps, 'shown' | 'onChoose'>) => (
  <View style={{ alignItems: 'center' }}>
    <ColorPicker
      initialColor={rgbToHex(shown)}
      radius={60}
      onRelease={(color) => onChoose(hexToRgb(color) ?? {})}
    />
  </View>
);
