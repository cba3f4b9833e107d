import { useContext, useRef, useState } from 'react';
import { type GestureResponderEvent, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { clamp } from '#/core/numbers';
import { ControlName } from './controlName';
import { useFocusRing } from './focusRing';
import { Gradient } from './Gradient';
import { handlesSidewaysDrags } from './gestures';
import { sliderKeys } from './sliderKeys';
import { defaultStyleSheetFactory, useTheme } from './theme/createThemedStyles';

const THUMB = 28;
const TRACK = 12;
const TOUCH_HEIGHT = 44;

interface BasicSliderProps {
  minimumValue?: number;
  maximumValue?: number;
  step?: number;
  value: number;
  thumbTintColor?: string;
  /** Colours at the minimum and at the maximum end. */
  linearBackgroundColors?: readonly [string, string];
  /** A tap on the track moves the thumb there. */
  allowTouchTrack?: boolean;
  onValueChange?(value: number): void;
  onSlidingComplete?(value: number): void;
  style?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
}

export function BasicSlider(props: BasicSliderProps) {
  const { minimumValue: min = 0, maximumValue: max = 1, step = 0, allowTouchTrack } = props;
  const [, colors] = useTheme(defaultStyleSheetFactory);
  const nameAround = useContext(ControlName);
  const focusRing = useFocusRing();
  const [width, setWidth] = useState(0);
  /** While a finger holds the thumb it follows the finger, not the owner. */
  const [held, setHeld] = useState<number | null>(null);
  const grip = useRef({ pageX: 0, x: 0 });

  const value = held ?? props.value;
  const travel = Math.max(1, width - THUMB);
  const thumbX = ((clamp(value, min, max) - min) / (max - min || 1)) * travel;
  const [start, end] = props.linearBackgroundColors ?? [colors.sliderBackground.active, colors.primary];

  const valueAt = (x: number) => {
    const exact = min + (clamp(x, 0, travel) / travel) * (max - min);
    return clamp(step > 0 ? min + Math.round((exact - min) / step) * step : exact, min, max);
  };
  const moveTo = (next: number) => {
    if (next === value) return;
    setHeld(next);
    props.onValueChange?.(next);
  };

  const isOnThumb = (x: number) => Math.abs(x - thumbX - THUMB / 2) <= TOUCH_HEIGHT / 2;
  const grab = ({ nativeEvent: { locationX, pageX } }: GestureResponderEvent) => {
    const x = isOnThumb(locationX) ? thumbX : locationX - THUMB / 2;
    grip.current = { pageX, x };
    setHeld(value);
    moveTo(valueAt(x));
  };
  const letGo = () => {
    setHeld(null);
    props.onSlidingComplete?.(value);
  };

  const stepBy = (steps: number) => {
    const next = clamp(value + steps * (step || (max - min) / 100), min, max);
    if (next === value) return;
    props.onValueChange?.(next);
    props.onSlidingComplete?.(next);
  };

  return (
    <View
      accessibilityRole="adjustable"
      accessibilityLabel={props.accessibilityLabel ?? nameAround ?? 'slider'}
      accessibilityValue={{ min, max, now: value }}
      focusable
      {...{
        onKeyDown: (event: { key: string; preventDefault(): void }) => {
          const steps = sliderKeys.get(event.key);
          if (steps === undefined) return;
          event.preventDefault();
          stepBy(steps);
        },
      }}
      style={[styles.area, handlesSidewaysDrags, focusRing, props.style]}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      onStartShouldSetResponder={({ nativeEvent }) => allowTouchTrack || isOnThumb(nativeEvent.locationX)}
      onResponderTerminationRequest={() => false}
      onResponderGrant={grab}
      onResponderMove={({ nativeEvent }) =>
        moveTo(valueAt(grip.current.x + nativeEvent.pageX - grip.current.pageX))
      }
      onResponderRelease={letGo}
      onResponderTerminate={letGo}
    >
      <View style={styles.track}>
        <Gradient start={start} end={end} />
      </View>
      <View
        style={[
          styles.thumb,
          { backgroundColor: props.thumbTintColor ?? colors.bubble, transform: [{ translateX: thumbX }] },
        ]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  area: { height: TOUCH_HEIGHT, borderRadius: 8, justifyContent: 'center' },
  track: { height: TRACK, borderRadius: TRACK / 2, overflow: 'hidden', pointerEvents: 'none' },
  thumb: {
    position: 'absolute',
    left: 0,
    width: THUMB,
    height: THUMB,
    borderRadius: THUMB / 2,
    borderWidth: 3,
    borderColor: 'white',
    boxShadow: '0 1px 4px rgba(0, 0, 0, 0.35)',
    pointerEvents: 'none',
  },
});
