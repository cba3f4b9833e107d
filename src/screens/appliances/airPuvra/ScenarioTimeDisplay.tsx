import { useEffect, useReducer, useRef } from 'react';
import type { StyleProp, TextStyle } from 'react-native';
import { getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ibmWeights } from '#/ui/theme/typography';

interface ScenarioTimeDisplayProps {
  scenario: Effect;
  isActive: boolean;
  /** Behind the time. */
  suffix?: string;
  style?: StyleProp<TextStyle>;
  /** Comes once for each end, also when that was reached while the app was closed. */
  onComplete?(): void;
}

const getSecondsLeft = ({ running_until, duration = 0 }: Effect) =>
  running_until ? Math.max(0, running_until - getCurrentTimestamp()) : duration * 60;

const twoDigits = (number: number) => String(number).padStart(2, '0');

/** Counts a scenario down; each second redraws nothing but this text. */
export function ScenarioTimeDisplay(props: ScenarioTimeDisplayProps) {
  const { scenario, isActive, suffix = '', style, onComplete } = props;
  const [styles] = useTheme(sheet);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const until = scenario.running_until;
  const left = getSecondsLeft(scenario);
  const isRunning = isActive && Boolean(until);
  const isOver = isRunning && left === 0;

  useEffect(() => {
    if (!isRunning || isOver) return;
    const timer = setInterval(redraw, 1000);
    return () => clearInterval(timer);
  }, [isRunning, isOver, until]);

  const complete = useRef(onComplete);
  complete.current = onComplete;
  useEffect(() => {
    if (isOver) complete.current?.();
  }, [isOver, until]);

  const time = `${twoDigits(Math.floor(left / 60))}:${twoDigits(left % 60)} min.`;
  return <Label text={`${time}${suffix}`} style={[styles.time, style]} />;
}

const sheet = createThemedStyles(({ button }) => ({
  time: { ...ibmWeights.semibold, color: button.text, fontVariant: ['tabular-nums'] },
}));
