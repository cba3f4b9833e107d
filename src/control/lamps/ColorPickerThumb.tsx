import { Animated, StyleSheet } from 'react-native';
import { hsvToHex } from '#/core/colors/hsv';

const RING = 3;

/** The hues between which colours change linearly, in degrees. */
const hues = [0, 60, 120, 180, 240, 300, 360];
const pureColors = hues.map((angle) => hsvToHex(angle, 1, 1));

interface ColorPickerThumbProps {
  /** The position of the thumb's centre. */
  x: Animated.Value;
  y: Animated.Value;
  hue: Animated.Value;
  saturation: Animated.Value;
  size: Animated.Value;
  borderColor: string;
}

/** A ring that is filled with the colour at its position. */
export function ColorPickerThumb({ x, y, hue, saturation, size, borderColor }: ColorPickerThumbProps) {
  const half = Animated.divide(size, 2);
  const position = [{ translateX: Animated.subtract(x, half) }, { translateY: Animated.subtract(y, half) }];
  const color = hue.interpolate({ inputRange: hues, outputRange: pureColors });
  const paleness = saturation.interpolate({ inputRange: [0, 1], outputRange: [1, 0] });
  return (
    <Animated.View
      style={[
        styles.thumb,
        { width: size, height: size, borderRadius: half, backgroundColor: borderColor, transform: position },
      ]}
    >
      <Animated.View style={[styles.fill, { borderRadius: half, backgroundColor: color }]}>
        <Animated.View style={[styles.white, { opacity: paleness }]} />
      </Animated.View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  thumb: {
    position: 'absolute',
    top: 0,
    left: 0,
    padding: RING,
    // Without a shadow, the thumb would be white on white in the centre of the wheel.
    boxShadow: '0 1px 4px rgba(0, 0, 0, 0.4)',
    pointerEvents: 'none',
    willChange: 'transform',
  } as object,
  fill: { flex: 1, overflow: 'hidden' },
  white: { flex: 1, backgroundColor: '#ffffff' },
});
