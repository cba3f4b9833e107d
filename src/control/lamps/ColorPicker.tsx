import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Animated, type GestureResponderEvent, View } from 'react-native';
import { getHueAndSaturation, hsvToHex } from '#/core/colors/hsv';
import { clamp } from '#/core/numbers';
import { useFocusRing } from '#/ui/focusRing';
import { handlesEveryDrag } from '#/ui/gestures';
import { ColorPickerThumb } from './ColorPickerThumb';
import { ColorWheel } from './ColorWheel';
import { describeColor, PALEST } from './describeColor';

/** By how much the thumb grows under a finger, which would hide it otherwise. */
const HELD = 2.5;

const toRadians = (degrees: number) => (degrees * Math.PI) / 180;
const toDegrees = (radians: number) => ((radians * 180) / Math.PI + 360) % 360;
const colorAt = ({ hue, saturation }: { hue: number; saturation: number }) => hsvToHex(hue, saturation, 1);

/** What a key adds to the colour: degrees around the wheel, and the way from its white middle to the rim. */
const keys = new Map([
  ['ArrowRight', { degrees: 5, outward: 0 }],
  ['ArrowLeft', { degrees: -5, outward: 0 }],
  ['ArrowUp', { degrees: 0, outward: 0.05 }],
  ['ArrowDown', { degrees: 0, outward: -0.05 }],
  ['PageUp', { degrees: 30, outward: 0 }],
  ['PageDown', { degrees: -30, outward: 0 }],
]);

export interface ColorPickerProps {
  /** Places the thumb, which follows a later one unless somebody holds it; without one it stays where it is. */
  initialColor?: string;
  /**
   * Milliseconds for which an earlier choice must be back before the thumb returns to it, too: a slow lamp
   * still tells of it when it has long been given another colour.
   */
  patience?: number;
  radius?: number;
  thumbSize?: number;
  indicatorBorderColor?: string;
  /** At every move. */
  onChange?(color: string): void;
  onRelease?(color: string): void;
}

/** A wheel of all colours; its thumb follows the finger and the keys without the wheel being drawn anew. */
export function ColorPicker({
  initialColor = '',
  patience = 0,
  radius = 100,
  thumbSize = 40,
  indicatorBorderColor = '#ffffff',
  onChange,
  onRelease,
}: ColorPickerProps) {
  const { t } = useTranslation();
  const focusRing = useFocusRing();
  /** Where the thumb rests. */
  const [place, setPlace] = useState(() => getHueAndSaturation(initialColor));
  const pointOf = (at: typeof place) => ({
    x: radius * (1 + at.saturation * Math.cos(toRadians(at.hue))),
    y: radius * (1 + at.saturation * Math.sin(toRadians(at.hue))),
  });
  const [{ x, y, hue, saturation, size }] = useState(() => ({
    x: new Animated.Value(pointOf(place).x),
    y: new Animated.Value(pointOf(place).y),
    hue: new Animated.Value(place.hue),
    saturation: new Animated.Value(place.saturation),
    size: new Animated.Value(thumbSize),
  }));
  const latest = useRef(place);
  const touch = useRef({ finger: '', color: '' });
  /** All colours since one came from elsewhere. */
  const chosenHere = useRef(new Set<string>());

  const resize = (toValue: number) =>
    Animated.timing(size, { toValue, duration: 150, useNativeDriver: false }).start();

  const move = ({ nativeEvent }: GestureResponderEvent) => {
    // Another finger may rest on the wheel, too.
    const moved = nativeEvent.changedTouches.find(({ identifier }) => identifier === touch.current.finger);
    if (!moved) return;
    const { locationX, locationY } = moved;
    const distance = Math.hypot(locationX - radius, locationY - radius) / radius;
    if (distance >= 1) return;
    choose({ hue: toDegrees(Math.atan2(locationY - radius, locationX - radius)), saturation: distance });
  };
  const moveThumb = (next: typeof place) => {
    latest.current = next;
    x.setValue(pointOf(next).x);
    y.setValue(pointOf(next).y);
    hue.setValue(next.hue);
    saturation.setValue(next.saturation);
  };
  const choose = (next: typeof place) => {
    moveThumb(next);
    touch.current.color = colorAt(next);
    onChange?.(touch.current.color);
  };
  const release = () => {
    resize(thumbSize);
    setPlace(latest.current);
    const { color } = touch.current;
    touch.current.color = '';
    // A finger that never met the wheel has chosen nothing.
    if (!color) return;
    chosenHere.current.add(color);
    onRelease?.(color);
  };
  useEffect(() => {
    if (!initialColor) return;
    const isFromHere = chosenHere.current.has(initialColor);
    if (!isFromHere) chosenHere.current.clear();
    const follow = () => {
      if (touch.current.color || colorAt(latest.current) === initialColor) return;
      moveThumb(getHueAndSaturation(initialColor));
      setPlace(latest.current);
    };
    const timer = setTimeout(follow, isFromHere ? patience : 0);
    return () => clearTimeout(timer);
  }, [initialColor]);
  const keyHandlers = {
    onKeyDown(event: { key: string; preventDefault(): void }) {
      const change = keys.get(event.key);
      if (!change) return;
      event.preventDefault();
      const { hue: from, saturation: reach } = latest.current;
      // White looks the same whichever way it is turned.
      const outward = change.degrees !== 0 && reach < PALEST ? 1 : change.outward;
      choose({
        hue: (from + change.degrees + 360) % 360,
        saturation: clamp(reach + outward, 0, 1),
      });
      setPlace(latest.current);
    },
    onKeyUp(event: { key: string }) {
      if (keys.has(event.key)) release();
    },
    onBlur() {
      if (touch.current.color) release();
    },
  };

  return (
    <View
      accessibilityRole="adjustable"
      accessibilityLabel={t('device:color')}
      accessibilityValue={{
        min: 0,
        max: 360,
        now: Math.round(place.hue),
        text: describeColor(place.hue, place.saturation, t),
      }}
      focusable
      {...keyHandlers}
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
      style={[{ width: 2 * radius, height: 2 * radius, borderRadius: radius }, focusRing, handlesEveryDrag]}
    >
      <ColorWheel radius={radius} />
      <ColorPickerThumb {...{ x, y, hue, saturation, size }} borderColor={indicatorBorderColor} />
    </View>
  );
}
