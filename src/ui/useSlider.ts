import { useContext, useEffect, useRef, useState } from 'react';
import { Animated, type GestureResponderEvent, type LayoutChangeEvent } from 'react-native';
import { clamp } from '#/core/numbers';
import { SLIDER_THROTTLE_TIME, SLIDER_UPDATE_TIME } from '#/core/sliderTimes';
import { throttle } from '#/core/throttle';
import { ListContext } from './scroll/ListContext';

/** How long a finger has to touch a slider in a list before it moves the knob. A shorter touch may be a scroll. */
const HOLD_TIME_MS = 150;

/** How far from the middle of the knob a finger can still grab it, in points. */
const KNOB_REACH = 22;

/** How far each key moves a slider. The unit is a hundredth of the slider's range, rounded up to whole steps. */
export const sliderKeys = new Map([
  ['ArrowRight', 1],
  ['ArrowUp', 1],
  ['ArrowLeft', -1],
  ['ArrowDown', -1],
  ['PageUp', 10],
  ['PageDown', -10],
  ['Home', Number.NEGATIVE_INFINITY],
  ['End', Number.POSITIVE_INFINITY],
]);

export const SLIDER_HIT_SLOP = { position: 'absolute', left: 0, right: 0, top: -7, bottom: -7 } as const;

export interface SlidingProps {
  value?: number;
  min?: number;
  max?: number;
  /** With 0, values aren't rounded. */
  step?: number;
  /** Called repeatedly while the knob moves, but throttled. Never called after the release. */
  onChange?(value: number): void;
  onRelease?(value: number): void;
  /** Whether the callbacks receive the change in percent of `max`, instead of the new value. */
  relativeChange?: boolean;
  enabled?: boolean;
  ignoresTrackTouches?: boolean;
  /** Whether a `value` outside the range moves the knob to the nearest end. By default, and for 0, the knob stays. */
  clampsToRange?: boolean;
  throttleTime?: number;
  updateTime?: number;
}

type SliderOptions = SlidingProps & Required<Pick<SlidingProps, 'min' | 'max' | 'step'>>;

/**
 * Makes a knob follow a finger, a mouse or the keys. While the user isn't moving it, the knob follows `value`.
 * `barLeft` is the distance between the left edges of the touch area and the bar.
 */
export function useSlider(props: SliderOptions, barLeft: number) {
  const {
    value,
    min,
    max,
    step,
    enabled = true,
    ignoresTrackTouches,
    relativeChange,
    onChange,
    onRelease,
  } = props;
  const { throttleTime = SLIDER_THROTTLE_TIME, updateTime = SLIDER_UPDATE_TIME } = props;
  const { sliderTouchControl } = useContext(ListContext);
  const [throttled] = useState(() => throttle((run: () => void) => run(), throttleTime));

  const shareOf = (next: number) => (next - min) / (max - min);
  const knobValue = props.clampsToRange && value ? clamp(value, min, max) : value;
  const isInRange = knobValue !== undefined && knobValue >= min && knobValue <= max;
  const [initialShare] = useState(isInRange ? shareOf(knobValue) : 0);
  /** The position of the knob, from 0 at the left end to 1 at the right. */
  const [knob] = useState(() => new Animated.Value(initialShare));
  const knobShare = useRef(initialShare);
  const barWidth = useRef(0);
  const touch = useRef({ finger: '', since: 0, pageX: 0, pageY: 0, isSideways: false, isLost: false });
  /** `chosen` is the user's value. It is shown until the parent has had time to update `value`. */
  const [choice, setChoice] = useState<{ isSliding: boolean; chosen?: number }>({ isSliding: false });
  const { isSliding, chosen } = choice;
  /** The latest choice. `choice` is only updated when the component renders again, which can take a while. */
  const latest = useRef(choice);
  const updateChoice = (isSliding: boolean, chosen?: number) => {
    if (latest.current.isSliding === isSliding && latest.current.chosen === chosen) return;
    latest.current = { isSliding, chosen };
    setChoice(latest.current);
  };

  useEffect(() => {
    if (isSliding) return;
    const timer = setTimeout(() => {
      if (latest.current !== choice) return;
      if (chosen !== undefined) updateChoice(false);
      if (!isInRange) return;
      const share = (knobValue - min) / (max - min);
      if (share === knobShare.current) return;
      knobShare.current = share;
      Animated.timing(knob, { toValue: share, duration: updateTime, useNativeDriver: false }).start();
    }, updateTime);
    return () => clearTimeout(timer);
  }, [knobValue, min, max, isInRange, choice, knob, updateTime]);

  useEffect(() => throttled.cancel, [throttled]);

  const toReportedValue = (next: number) => (relativeChange ? ((next - (value ?? 0)) * 100) / max : next);
  const roundToStep = (next: number) => (step > 0 ? Math.round(next / step) * step : next);
  const placeKnob = (share: number) => {
    knobShare.current = share;
    knob.setValue(share);
  };

  const moveTo = (next: number, share: number) => {
    placeKnob(share);
    updateChoice(true, next);
    throttled(() => onChange?.(toReportedValue(next)));
  };
  const release = (next: number) => {
    throttled.cancel();
    placeKnob(shareOf(next));
    updateChoice(false, next);
    onRelease?.(toReportedValue(next));
  };
  const cancel = () => {
    throttled.cancel();
    updateChoice(false);
  };

  const shareAt = ({ nativeEvent }: GestureResponderEvent) =>
    clamp((nativeEvent.locationX - barLeft) / barWidth.current, 0, 1);
  const valueAt = (share: number) => clamp(roundToStep(min + share * (max - min)), min, max);
  const isOnKnob = ({ nativeEvent }: GestureResponderEvent) =>
    Math.abs(nativeEvent.locationX - barLeft - knobShare.current * barWidth.current) <= KNOB_REACH;
  const mayScroll = () => sliderTouchControl && Date.now() - touch.current.since <= HOLD_TIME_MS;
  /** Whether an event is from the finger that touched the slider first. The release may be from another finger. */
  const isFirstFinger = ({ nativeEvent }: GestureResponderEvent) =>
    nativeEvent.identifier === touch.current.finger;
  /** Whether the finger has started to move sideways. A finger that moves up or down is about to scroll. */
  const movesSideways = ({ nativeEvent }: GestureResponderEvent) => {
    const { pageX, pageY } = touch.current;
    touch.current.isSideways ||= Math.abs(nativeEvent.pageX - pageX) > Math.abs(nativeEvent.pageY - pageY);
    return touch.current.isSideways;
  };

  const touchHandlers = {
    onStartShouldSetResponder: (event: GestureResponderEvent) =>
      enabled && barWidth.current > 0 && (!ignoresTrackTouches || isOnKnob(event)),
    onResponderTerminationRequest: () => false,
    onResponderGrant({ nativeEvent }: GestureResponderEvent) {
      const { identifier: finger, pageX, pageY } = nativeEvent;
      // Dragging a mouse never scrolls.
      const isMouse = 'type' in nativeEvent && nativeEvent.type === 'mousedown';
      const since = isMouse ? 0 : Date.now();
      touch.current = { finger, since, pageX, pageY, isSideways: isMouse, isLost: false };
    },
    // Two fingers zoom the page, unless the first one is already moving the knob.
    onResponderStart(event: GestureResponderEvent) {
      if (!isFirstFinger(event) && !latest.current.isSliding) touch.current.isLost = true;
    },
    onResponderMove(event: GestureResponderEvent) {
      if (touch.current.isLost || !isFirstFinger(event)) return;
      if (!movesSideways(event) || mayScroll()) return;
      const share = shareAt(event);
      moveTo(valueAt(share), share);
    },
    onResponderRelease(event: GestureResponderEvent) {
      if (touch.current.isLost) return;
      if (mayScroll()) cancel();
      else if (isFirstFinger(event)) release(valueAt(shareAt(event)));
      else if (isSliding) release(shown ?? min);
      else cancel();
    },
    onResponderTerminate: cancel,
    // The browser has started to scroll with this finger. It still reports the finger's moves, which are then ignored.
    onPointerCancel() {
      touch.current.isLost = true;
      cancel();
    },
  };

  const shown = chosen ?? value;
  const keyHandlers = {
    onKeyDown(event: { key: string; preventDefault(): void }) {
      const hundredths = sliderKeys.get(event.key);
      if (hundredths === undefined || !enabled) return;
      event.preventDefault();
      const hundredth = (max - min) / 100;
      const size = step > 0 ? Math.ceil(hundredth / step) * step : hundredth;
      const next = clamp((shown ?? min) + hundredths * size, min, max);
      moveTo(next, shareOf(next));
    },
    onKeyUp(event: { key: string }) {
      if (isSliding && sliderKeys.has(event.key)) release(shown ?? min);
    },
    onBlur() {
      if (isSliding) release(shown ?? min);
    },
  };

  return {
    knob,
    isSliding,
    shown,
    areaProps: {
      accessibilityRole: 'adjustable' as const,
      accessibilityValue: { min, max, now: shown },
      'aria-disabled': !enabled,
      focusable: enabled,
      ...touchHandlers,
      ...keyHandlers,
    },
    measureBar: ({ nativeEvent }: LayoutChangeEvent) => {
      barWidth.current = nativeEvent.layout.width;
    },
  };
}
