import { useTranslation } from 'react-i18next';
import { StyleSheet } from 'react-native';
import type { Timer } from '#/devices/schedules/timersSlice';
import { Label } from '#/ui/Label';
import { useTimeLeft } from './useTimeLeft';

/** Shows the time that a timer has left, or its duration if it isn't running. */
export function TimeDisplay({ timer }: { timer: Timer }) {
  const { t } = useTranslation();
  // A duration of zero is stored as one second.
  const duration = timer.duration === 1000 ? 0 : timer.duration;
  const left = useTimeLeft(timer, (left) => Math.floor((left || duration) / 1000));
  const [minutes, seconds] = [Math.floor(left / 60), left % 60];
  const parts = [
    minutes > 0 && t('timer:relative_time:minutes', { minutes }),
    (seconds > 0 || minutes === 0) && t('timer:relative_time:seconds', { seconds }),
  ];
  return <Label small text={parts.filter(Boolean).join(', ')} numberOfLines={1} style={styles.time} />;
}

// All digits have the same width, so that the text doesn't move during the countdown.
const styles = StyleSheet.create({ time: { fontVariant: ['tabular-nums'] } });
