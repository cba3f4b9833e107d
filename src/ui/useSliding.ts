import { useContext, useEffect, useRef, useState } from 'react';
import { Animated, type GestureResponderEvent, type LayoutChangeEvent } from 'react-native';
import { clamp } from '#/core/numbers';
import { SLIDER_THROTTLE_TIME, SLIDER_UPDATE_TIME } from '#/core/sliderTimes';
import { throttle } from '#/core/throttle';
import { ListContext } from './scroll/ListContext';

/** A finger that touched a list less long may still have wanted to scroll it. */
const SCROLL_TIME = 150;

/** How far beside the knob's middle a finger still holds it. */
const KNOB_REACH = 22;

/** By how many hundredths of its range a key moves a slider; one that moves in larger steps takes those. */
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

/** Widens a slider's touch area for fingers. */
export const SLIDER_REACH = { position: 'absolute', left: 0, right: 0, top: -7, bottom: -7 } as const;

export interface SlidingProps {
  value?: number;
  min?: number;
  max?: number;
  /** 0 leaves values as exact as the finger. */
  step?: number;
  /** While the knob moves, now and then; never after the release. */
  onChange?(value: number): void;
  onRelease?(value: number): void;
  /** The callbacks get the change from `value`, in percent of `max`. */
  relativeChange?: boolean;
  enabled?: boolean;
  /** Touches beside the knob are none of the slider's. */
  onlyByKnob?: boolean;
  /** A value beyond an end, but for 0, has its knob at that end; else it leaves the knob where it is. */
  keepsToEnds?: boolean;
  throttleTime?: number;
  updateTime?: number;
}

type Complete = SlidingProps & Required<Pick<SlidingProps, 'min' | 'max' | 'step'>>;

/**
 * Lets a knob follow a finger, a mouse or the keys, and its owner's value while nobody moves it.
 * `barLeft` is where the knob's way begins in the touch area.
 */
export function useSliding(props: Complete, barLeft: number) {
  const { value, min, max, step, enabled = true, onlyByKnob, relativeChange, onChange, onRelease } = props;
  const { keepsToEnds, throttleTime = SLIDER_THROTTLE_TIME, updateTime = SLIDER_UPDATE_TIME } = props;
  const { sliderTouchControl } = useContext(ListContext);
  const [soon] = useState(() => throttle((run: () => void) => run(), throttleTime));

  const shareOf = (next: number) => (next - min) / (max - min);
  const placed = keepsToEnds && value ? clamp(value, min, max) : value;
  const isShowable = placed !== undefined && placed >= min && placed <= max;
  const [start] = useState(isShowable ? shareOf(placed) : 0);
  /** From 0 at the left end to 1 at the right. */
  const [knob] = useState(() => new Animated.Value(start));
  const knobAt = useRef(start);
  const barWidth = useRef(0);
  const touch = useRef({ finger: '', since: 0, pageX: 0, pageY: 0, isSideways: false, isLost: false });
  /** Whether the knob is held, and what the user has chosen until the owner had time to take it over. */
  const [choice, setChoice] = useState<{ isSliding: boolean; chosen?: number }>({ isSliding: false });
  const { isSliding, chosen } = choice;
  /** On a slow phone it is drawn only some time later. */
  const latest = useRef(choice);
  const choose = (isSliding: boolean, chosen?: number) => {
    if (latest.current.isSliding === isSliding && latest.current.chosen === chosen) return;
    latest.current = { isSliding, chosen };
    setChoice(latest.current);
  };

  useEffect(() => {
    if (isSliding) return;
    const timer = setTimeout(() => {
      if (latest.current !== choice) return;
      if (chosen !== undefined) choose(false);
      if (!isShowable) return;
      const share = (placed - min) / (max - min);
      if (share === knobAt.current) return;
      knobAt.current = share;
      Animated.timing(knob, { toValue: share, duration: updateTime, useNativeDriver: false }).start();
    }, updateTime);
    return () => clearTimeout(timer);
  }, [placed, min, max, isShowable, choice, knob, updateTime]);

  useEffect(() => soon.cancel, [soon]);

  const report = (next: number) => (relativeChange ? ((next - (value ?? 0)) * 100) / max : next);
  const roundToStep = (next: number) => (step > 0 ? Math.round(next / step) * step : next);
  const place = (share: number) => {
    knobAt.current = share;
    knob.setValue(share);
  };

  const moveTo = (next: number, share: number) => {
    place(share);
    choose(true, next);
    soon(() => onChange?.(report(next)));
  };
  const release = (next: number) => {
    soon.cancel();
    place(shareOf(next));
    choose(false, next);
    onRelease?.(report(next));
  };
  const giveUp = () => {
    soon.cancel();
    choose(false);
  };

  const shareAt = ({ nativeEvent }: GestureResponderEvent) =>
    clamp((nativeEvent.locationX - barLeft) / barWidth.current, 0, 1);
  const valueAt = (share: number) => clamp(roundToStep(min + share * (max - min)), min, max);
  const isOnKnob = ({ nativeEvent }: GestureResponderEvent) =>
    Math.abs(nativeEvent.locationX - barLeft - knobAt.current * barWidth.current) <= KNOB_REACH;
  const mayScroll = () => sliderTouchControl && Date.now() - touch.current.since <= SCROLL_TIME;
  /** Another one that rests on the slider, too, is lifted last now and then. */
  const isFirstFinger = ({ nativeEvent }: GestureResponderEvent) =>
    nativeEvent.identifier === touch.current.finger;
  /** A finger that sets out up or down is about to scroll. */
  const goesSideways = ({ nativeEvent }: GestureResponderEvent) => {
    const { pageX, pageY } = touch.current;
    touch.current.isSideways ||= Math.abs(nativeEvent.pageX - pageX) > Math.abs(nativeEvent.pageY - pageY);
    return touch.current.isSideways;
  };

  const touchHandlers = {
    onStartShouldSetResponder: (event: GestureResponderEvent) =>
      enabled && barWidth.current > 0 && (!onlyByKnob || isOnKnob(event)),
    onResponderTerminationRequest: () => false,
    onResponderGrant({ nativeEvent }: GestureResponderEvent) {
      const { identifier: finger, pageX, pageY } = nativeEvent;
      // Nobody scrolls by dragging a mouse.
      const isMouse = 'type' in nativeEvent && nativeEvent.type === 'mousedown';
      const since = isMouse ? 0 : Date.now();
      touch.current = { finger, since, pageX, pageY, isSideways: isMouse, isLost: false };
    },
    // Two fingers zoom, unless the first one slides already.
    onResponderStart(event: GestureResponderEvent) {
      if (!isFirstFinger(event) && !latest.current.isSliding) touch.current.isLost = true;
    },
    onResponderMove(event: GestureResponderEvent) {
      if (touch.current.isLost || !isFirstFinger(event)) return;
      if (!goesSideways(event) || mayScroll()) return;
      const share = shareAt(event);
      moveTo(valueAt(share), share);
    },
    onResponderRelease(event: GestureResponderEvent) {
      if (touch.current.isLost) return;
      if (mayScroll()) giveUp();
      else if (isFirstFinger(event)) release(valueAt(shareAt(event)));
      else if (isSliding) release(shown ?? min);
      else giveUp();
    },
    onResponderTerminate: giveUp,
    // The browser scrolls with this finger from now on, though it still tells where the finger is.
    onPointerCancel() {
      touch.current.isLost = true;
      giveUp();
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
