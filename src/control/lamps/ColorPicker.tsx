import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Animated, type GestureResponderEvent, View } from 'react-native';
import { getHueAndSaturation, hsvToHex } from '#/core/colors/hsv';
import { clamp } from '#/core/numbers';
import { useFocusRing } from '#/ui/focusRing';
import { handlesEveryDrag } from '#/ui/gestures';
import { ColorPickerThumb } from './ColorPickerThumb';
import { ColorWheel } from './ColorWheel';
import { describeColor, MIN_SATURATION } from './describeColor';

/** How much the thumb grows while it is held, so that the finger doesn't hide it. */
const HELD_SCALE = 2.5;

const toRadians = (degrees: number) => (degrees * Math.PI) / 180;
const toDegrees = (radians: number) => ((radians * 180) / Math.PI + 360) % 360;
const colorAt = ({ hue, saturation }: { hue: number; saturation: number }) => hsvToHex(hue, saturation, 1);

/**
 * How much each key changes the colour: the hue in degrees, and the distance from the white centre (0) to the rim (1).
 */
const keys = new Map([
  ['ArrowRight', { degrees: 5, outward: 0 }],
  ['ArrowLeft', { degrees: -5, outward: 0 }],
  ['ArrowUp', { degrees: 0, outward: 0.05 }],
  ['ArrowDown', { degrees: 0, outward: -0.05 }],
  ['PageUp', { degrees: 30, outward: 0 }],
  ['PageDown', { degrees: -30, outward: 0 }],
]);

export interface ColorPickerProps {
  /**
   * The colour at which the thumb is placed. If the colour changes, the thumb moves there, unless the user is holding
   * it. Without a colour, the thumb stays where it is.
   */
  initialColor?: string;
  /**
   * How long the thumb stays in place when the lamp reports a colour that the user chose earlier, in milliseconds. Slow
   * lamps send such reports for a while after a new colour was chosen.
   */
  revertDelay?: number;
  radius?: number;
  thumbSize?: number;
  indicatorBorderColor?: string;
  onChange?(color: string): void;
  onRelease?(color: string): void;
}

/** Moving the thumb by finger or keyboard doesn't render the wheel again. */
export function ColorPicker({
  initialColor = '',
  revertDelay = 0,
  radius = 100,
  thumbSize = 40,
  indicatorBorderColor = '#ffffff',
  onChange,
  onRelease,
}: ColorPickerProps) {
  const { t } = useTranslation();
  const focusRing = useFocusRing();
  /** The position of the thumb, which isn't updated during a drag. */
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
  /** The colours that the user has chosen on this wheel since the last change from elsewhere. */
  const chosenHere = useRef(new Set<string>());

  const resize = (toValue: number) =>
    Animated.timing(size, { toValue, duration: 150, useNativeDriver: false }).start();

  const move = ({ nativeEvent }: GestureResponderEvent) => {
    // Ignore other fingers that touch the wheel.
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
    // If the finger was never on the wheel itself, no colour was chosen.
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
    const timer = setTimeout(follow, isFromHere ? revertDelay : 0);
    return () => clearTimeout(timer);
  }, [initialColor]);
  const keyHandlers = {
    onKeyDown(event: { key: string; preventDefault(): void }) {
      const change = keys.get(event.key);
      if (!change) return;
      event.preventDefault();
      const { hue: from, saturation: reach } = latest.current;
      // White looks the same at all hues, so a change of the hue also moves the thumb to the rim.
      const outward = change.degrees !== 0 && reach < MIN_SATURATION ? 1 : change.outward;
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
        resize(thumbSize * HELD_SCALE);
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
