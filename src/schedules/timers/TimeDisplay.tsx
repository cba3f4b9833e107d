import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { StyleSheet } from 'react-native';
import { useSelector } from 'react-redux';
import { homeTime } from '#/core/homeTime';
import { isTimerRunning } from '#/devices/schedules/countdownsSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import { Label } from '#/ui/Label';
import { endTimer } from './runTimer';

const TICK_MS = 100;

const toSeconds = (milliseconds: number) => Math.max(0, Math.floor(milliseconds / 1000));

/** The time that a timer has left, or would run. */
export function TimeDisplay({ timer }: { timer: Timer }) {
  const { t } = useTranslation();
  const isRunning = useSelector(isTimerRunning(timer));
  const { id, duration, runningUntil } = timer;
  const [, setShown] = useState(0); // draws anew when the second changes

  useEffect(() => {
    if (!runningUntil) return;
    const tick = () => {
      const left = runningUntil - homeTime();
      setShown(toSeconds(left));
      if (left <= 0) void endTimer(id, runningUntil);
    };
    tick();
    const ticking = setInterval(tick, TICK_MS);
    return () => clearInterval(ticking);
  }, [timer]);

  // A timer of no length is kept as one of a second.
  const shortest = duration === 1000 ? 0 : toSeconds(duration);
  const isCounting = runningUntil && isRunning;
  const left = isCounting ? toSeconds(runningUntil - homeTime()) : shortest;
  const [minutes, seconds] = [Math.floor(left / 60), left % 60];
  const parts = [
    minutes > 0 && t('timer:relative_time:minutes', { minutes }),
    (seconds > 0 || minutes === 0) && t('timer:relative_time:seconds', { seconds }),
  ];
  return <Label small text={parts.filter(Boolean).join(', ')} numberOfLines={1} style={styles.time} />;
}

// Digits of one width: the text stands still while it counts.
const styles = StyleSheet.create({ time: { fontVariant: ['tabular-nums'] } });
