/*
 * Draws an animated switch that is controlled by `value` but runs ahead of it. A press changes the
 * local state `isOn` and reports the new value through `onChange`. If the parent then passes that
 * value, the pending timer is cancelled; if not, the timer slides the switch back. A single
 * animated number from 0 to 1 drives the knob's position and all colours, so they stay in step.
 */
import { useEffect, useRef, useState } from 'react';
import { Animated, Easing, Pressable, type PressableProps, StyleSheet } from 'react-native';
import { useFocusRing } from './focusRing';
import { HitSlop } from './Touchable';

const BAR_HEIGHT = 30;
const BAR_WIDTH = 60;
const KNOB = 22;
/**
 * The knob travels from 4 to 60 - 22 - 4 = 34, which leaves the same gap at both ends.
 */
const KNOB_GAP = 4;
const REVERT_DELAY_MS = 1000;

interface SwitchProps extends Omit<PressableProps, 'onPress' | 'style' | 'children'> {
  value: boolean;
  onChange(value: boolean): void;
  backgroundActive: string;
  backgroundInactive: string;
  circleActiveColor: string;
  circleInActiveColor: string;
}

/** A switch that reacts to a press immediately, and moves back if `value` doesn't follow within a second. */
export function Switch(props: SwitchProps) {
  const { value, onChange, disabled } = props;
  // `disabled` stays in `touchArea`, so it reaches the pressable as well as the accessibility
  // state.
  const { backgroundActive, backgroundInactive, circleActiveColor, circleInActiveColor, ...touchArea } =
    props;
  const [isOn, setIsOn] = useState(value);
  const progress = useRef(new Animated.Value(value ? 1 : 0)).current;

  // State and animation are changed together here, because `isOn` is what screen readers and the
  // next press go by.
  const slideTo = (on: boolean) => {
    setIsOn(on);
    Animated.timing(progress, {
      toValue: on ? 1 : 0,
      duration: 200,
      easing: Easing.inOut(Easing.quad),
      useNativeDriver: false, // colours are interpolated in JavaScript
    }).start();
  };

  // `progress` already starts at the right end, so the first run of the effect has nothing to
  // animate.
  const isFirstRender = useRef(true);
  useEffect(() => {
    if (isFirstRender.current) isFirstRender.current = false;
    else slideTo(value);
  }, [value]);

  // Runs while the shown state and `value` differ. A second press within the delay makes them
  // equal again, and the cleanup then cancels the timer. Renders that change neither of them don't
  // restart the delay.
  useEffect(() => {
    if (isOn === value) return;
    const timer = setTimeout(() => slideTo(value), REVERT_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isOn, value]);

  const interpolateColors = (off: string, on: string) =>
    progress.interpolate({ inputRange: [0, 1], outputRange: [off, on] });

  return (
    <Pressable
      {...touchArea}
      accessibilityRole="switch"
      accessibilityState={{ checked: isOn, disabled: Boolean(disabled) }}
      onPress={() => {
        // Based on the shown state and not on `value`, so quick presses alternate between on and
        // off even before the parent has answered.
        slideTo(!isOn);
        onChange(!isOn);
      }}
      style={[styles.area, useFocusRing()]}
    >
      <HitSlop by={7} />
      <Animated.View
        style={[styles.bar, { backgroundColor: interpolateColors(backgroundInactive, backgroundActive) }]}
      >
        <Animated.View
          style={[
            styles.knob,
            {
              backgroundColor: interpolateColors(circleInActiveColor, circleActiveColor),
              transform: [
                {
                  translateX: progress.interpolate({
                    inputRange: [0, 1],
                    outputRange: [KNOB_GAP, BAR_WIDTH - KNOB - KNOB_GAP],
                  }),
                },
              ],
            },
          ]}
        />
      </Animated.View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  area: { borderRadius: BAR_HEIGHT / 2 },
  bar: { width: BAR_WIDTH, height: BAR_HEIGHT, borderRadius: BAR_HEIGHT / 2, justifyContent: 'center' },
  knob: {
    width: KNOB,
    height: KNOB,
    borderRadius: KNOB / 2,
    borderWidth: 2,
    borderColor: 'transparent',
    boxShadow: '0 1px 2px rgba(0, 0, 0, 0.3)',
  },
});
