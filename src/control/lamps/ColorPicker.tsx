import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Animated, type GestureResponderEvent, View } from 'react-native';
import { getHueAndSaturation, hsvToHex } from '#/core/colors/hsv';
import { handlesEveryDrag } from '#/ui/gestures';
import { ColorPickerThumb } from './ColorPickerThumb';
import { ColorWheel } from './ColorWheel';

/** By how much the thumb grows under a finger, which would hide it otherwise. */
const HELD = 2.5;

const toRadians = (degrees: number) => (degrees * Math.PI) / 180;
const toDegrees = (radians: number) => ((radians * 180) / Math.PI + 360) % 360;

export interface ColorPickerProps {
  /** Places the thumb at first; a later one does not move it. */
  initialColor?: string;
  radius?: number;
  thumbSize?: number;
  indicatorBorderColor?: string;
  /** At every move. */
  onChange?(color: string): void;
  onRelease?(color: string): void;
}

/** A wheel of all colours; its thumb follows the finger without anything else being drawn anew. */
export function ColorPicker({
  initialColor = '#ffffff',
  radius = 100,
  thumbSize = 40,
  indicatorBorderColor = '#ffffff',
  onChange,
  onRelease,
}: ColorPickerProps) {
  const { t } = useTranslation();
  const [{ x, y, hue, saturation, size }] = useState(() => {
    const start = getHueAndSaturation(initialColor);
    const distance = radius * start.saturation;
    return {
      x: new Animated.Value(radius + distance * Math.cos(toRadians(start.hue))),
      y: new Animated.Value(radius + distance * Math.sin(toRadians(start.hue))),
      hue: new Animated.Value(start.hue),
      saturation: new Animated.Value(start.saturation),
      size: new Animated.Value(thumbSize),
    };
  });
  const touch = useRef({ finger: '', color: '' });

  const resize = (toValue: number) =>
    Animated.timing(size, { toValue, duration: 150, useNativeDriver: false }).start();

  const move = ({ nativeEvent }: GestureResponderEvent) => {
    // Another finger may rest on the wheel, too.
    const moved = nativeEvent.changedTouches.find(({ identifier }) => identifier === touch.current.finger);
    if (!moved) return;
    const { locationX, locationY } = moved;
    const distance = Math.hypot(locationX - radius, locationY - radius) / radius;
    if (distance >= 1) return;
    const angle = toDegrees(Math.atan2(locationY - radius, locationX - radius));
    x.setValue(locationX);
    y.setValue(locationY);
    hue.setValue(angle);
    saturation.setValue(distance);
    touch.current.color = hsvToHex(angle, distance, 1);
    onChange?.(touch.current.color);
  };
  const release = () => {
    resize(thumbSize);
    // A finger that never met the wheel has chosen nothing.
    if (touch.current.color) onRelease?.(touch.current.color);
  };

  return (
    <View
      accessibilityRole="image"
      accessibilityLabel={t('device:color')}
      onStartShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={(event) => {
        touch.current = { finger: event.nativeEvent.identifier, color: '' };
        resize(thumbSize * HELD);
        move(event);
      }}
      onResponderMove={move}
      onResponderRelease={release}
      onResponderTerminate={release}
      style={[{ width: 2 * radius, height: 2 * radius }, handlesEveryDrag]}
    >
      <ColorWheel radius={radius} />
      <ColorPickerThumb {...{ x, y, hue, saturation, size }} borderColor={indicatorBorderColor} />
    </View>
  );
}
