import { useEffect, useRef, useState } from 'react';
import { Animated, Easing, Pressable, type PressableProps, StyleSheet } from 'react-native';
import { useFocusRing } from './focusRing';
import { TouchReach } from './Touchable';

const BAR_HEIGHT = 30;
const BAR_WIDTH = 60;
const KNOB = 22;
const KNOB_GAP = 4;
/** An owner that hasn't taken a press over by then has refused it. */
const REFUSED_AFTER_MS = 1000;

interface SwitchProps extends Omit<PressableProps, 'onPress' | 'style' | 'children'> {
  value: boolean;
  onChange(value: boolean): void;
  backgroundActive: string;
  backgroundInactive: string;
  circleActiveColor: string;
  circleInActiveColor: string;
}

/** Shows a press at once, follows `value` whenever that changes, and returns to it when it doesn't. */
export function Switch(props: SwitchProps) {
  const { value, onChange, disabled } = props;
  const { backgroundActive, backgroundInactive, circleActiveColor, circleInActiveColor, ...touchArea } =
    props;
  const [isOn, setIsOn] = useState(value);
  const progress = useRef(new Animated.Value(value ? 1 : 0)).current;

  const slideTo = (on: boolean) => {
    setIsOn(on);
    Animated.timing(progress, {
      toValue: on ? 1 : 0,
      duration: 200,
      easing: Easing.inOut(Easing.quad),
      useNativeDriver: false, // colours are mixed on the way
    }).start();
  };

  const isFirstDrawing = useRef(true);
  useEffect(() => {
    if (isFirstDrawing.current) isFirstDrawing.current = false;
    else slideTo(value);
  }, [value]);

  useEffect(() => {
    if (isOn === value) return;
    const refused = setTimeout(() => slideTo(value), REFUSED_AFTER_MS);
    return () => clearTimeout(refused);
  }, [isOn, value]);

  const between = (off: string, on: string) =>
    progress.interpolate({ inputRange: [0, 1], outputRange: [off, on] });

  return (
    <Pressable
      {...touchArea}
      accessibilityRole="switch"
      accessibilityState={{ checked: isOn, disabled: Boolean(disabled) }}
      onPress={() => {
        slideTo(!isOn);
        onChange(!isOn);
      }}
      style={[styles.area, useFocusRing()]}
    >
      <TouchReach by={7} />
      <Animated.View style={[styles.bar, { backgroundColor: between(backgroundInactive, backgroundActive) }]}>
        <Animated.View
          style={[
            styles.knob,
            {
              backgroundColor: between(circleInActiveColor, circleActiveColor),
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
