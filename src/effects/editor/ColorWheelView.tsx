import { View } from 'react-native';
import { ColorPicker } from '#/control/lamps/ColorPicker';
import { hexToRgb, rgbToHex } from '#/core/colors/colorTexts';
import type { ColorViewProps } from './RGBView';

/** Has no control for the brightness. */
export const ColorWheelView = ({ shown, onChoose }: Pick<ColorViewProps, 'shown' | 'onChoose'>) => (
  <View style={{ alignItems: 'center' }}>
    <ColorPicker
      initialColor={rgbToHex(shown)}
      radius={60}
      onRelease={(color) => onChoose(hexToRgb(color) ?? {})}
    />
  </View>
);
