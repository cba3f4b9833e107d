import { useState } from 'react';
import { Pressable } from 'react-native';
import { getRandomRGBColor, type RGBColor } from '#/core/colors/colors';
import { rgbToHex } from '#/core/colors/colorTexts';
import { getColorByKelvin } from '#/core/colors/getColorByKelvin';
import { LampColorMode } from '#/devices/lampColorMode';
import { useFocusRing } from '#/ui/focusRing';
import { HitSlop } from '#/ui/Touchable';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';

const SIZE = 40;

interface ColorCircleProps {
  mode: LampColorMode;
  color?: RGBColor;
  /** In kelvin. */
  temperature?: number;
  isActive: boolean;
  onPress(): void;
  size?: number;
  /** The label for screen readers. */
  name?: string;
}

/** Returns the colour of white light with this temperature, or a warm white if no lamp can have that temperature. */
const getWhite = (temperature = 0) =>
  getColorByKelvin(temperature > 1000 && temperature < 10_000 ? temperature : undefined);

export function ColorCircle(props: ColorCircleProps) {
  const { mode, color, temperature, isActive, onPress, size = SIZE, name } = props;
  const [, { text }] = useTheme(defaultStyleSheetFactory);
  const [anyColor] = useState(getRandomRGBColor);
  const swatch = mode === LampColorMode.RGB ? rgbToHex(color ?? anyColor) : getWhite(temperature);
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={name}
      aria-pressed={isActive}
      onPress={onPress}
      style={[
        {
          width: size,
          height: size,
          borderRadius: size / 2,
          borderWidth: 2,
          borderColor: isActive ? text : swatch,
          backgroundColor: swatch,
        },
        useFocusRing(),
      ]}
    >
      <HitSlop by={4} />
    </Pressable>
  );
}
