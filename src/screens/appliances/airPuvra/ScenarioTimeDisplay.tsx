import { useEffect, useReducer, useRef, useState } from 'react';
import type { StyleProp, TextStyle } from 'react-native';
import { getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { useScenarioEnd } from '#/effects/playing/useScenarioEnd';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ibmWeights } from '#/ui/theme/typography';

interface ScenarioTimeDisplayProps {
  /** A running scenario. */
  scenario: Effect;
  suffix?: string;
  style?: StyleProp<TextStyle>;
  /** Called each time the countdown reaches 0. */
  onComplete?(): void;
}

const twoDigits = (number: number) => String(number).padStart(2, '0');

/** Counts down the time that a scenario has left, without rendering the parent component every second. */
export function ScenarioTimeDisplay({ scenario, suffix = '', style, onComplete }: ScenarioTimeDisplayProps) {
  const [styles] = useTheme(sheet);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  const { running_until = 0, duration = 0 } = scenario;
  // If a routine or the purifier itself has started the scenario, no end time is stored. The countdown then starts when
  // it is first shown.
  const [firstShown] = useState(getCurrentTimestamp);
  const until = running_until > firstShown ? running_until : firstShown + duration * 60;
  const left = Math.max(0, until - getCurrentTimestamp());
  const isCounting = left > 0;
  // A scenario without a duration runs until it is stopped.
  const isOver = !isCounting && duration > 0;

  useEffect(() => {
    if (!isCounting) return;
    const timer = setInterval(redraw, 1000);
    return () => clearInterval(timer);
  }, [isCounting, until]);

  useScenarioEnd(scenario);

  const complete = useRef(onComplete);
  complete.current = onComplete;
  useEffect(() => {
    if (isOver) complete.current?.();
  }, [isOver, until]);

  const time = `${twoDigits(Math.floor(left / 60))}:${twoDigits(left % 60)} min.`;
  return <Label text={`${time}${suffix}`} style={[styles.time, style]} />;
}

const sheet = createThemedStyles(({ text }) => ({
  time: { ...ibmWeights.semibold, color: text, fontVariant: ['tabular-nums'] },
}));
