import { useState } from 'react';
import { View } from 'react-native';
import { ColorPicker } from '#/control/lamps/ColorPicker';
import { hexToRgb, rgbToHex } from '#/core/colors/colorTexts';
import type { ColorViewProps } from './RGBView';

/** A wheel of all colours; brightness is no matter of it. */
export function ColorWheelView({ shown, onChoose }: Pick<ColorViewProps, 'shown' | 'onChoose'>) {
  const color = rgbToHex(shown);
  const [thumb, setThumb] = useState({ color, wheel: 0 });
  // The wheel doesn't follow a colour that comes from elsewhere, such as an undo: a new one takes its place.
  if (thumb.color !== color) setThumb({ color, wheel: thumb.wheel + 1 });

  const choose = (released: string) => {
    setThumb({ ...thumb, color: released });
    onChoose(hexToRgb(released) ?? {});
  };
  return (
    <View style={{ alignItems: 'center' }}>
      <ColorPicker key={thumb.wheel} initialColor={color} radius={60} onRelease={choose} />
    </View>
  );
}
