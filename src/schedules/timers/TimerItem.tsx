import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { sleep } from '#/core/time';
import type { Timer } from '#/devices/schedules/timersSlice';
import { TimerItemIcon } from '#/icons';
import { useAlert } from '#/ui/alerts/AlertProvider';
import { Button } from '#/ui/Button';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { countDevices } from '../form/countDevices';
import { getProgressTime } from '../form/getProgressTime';
import { ScheduleRow } from '../ScheduleRow';
import { describeTimerFailure } from './describeTimerFailure';
import { endTimer, startTimer, stopTimer } from './runTimer';
import { TimeDisplay } from './TimeDisplay';
import { useTimeLeft } from './useTimeLeft';

/** How long a timer shows that it is being started or stopped, for each of its devices. */
export const MS_PER_DEVICE = 500;

interface TimerItemProps {
  timer: Timer;
  isDisabled: boolean;
  setIsDisabled(isDisabled: boolean): void;
  onPress(): void;
}

export function TimerItem({ timer, isDisabled, setIsDisabled, onPress }: TimerItemProps) {
  const { t } = useTranslation();
  const { show } = useAlert();
  const [, { text, tone }] = useTheme(defaultStyleSheetFactory);
  const [loading, setLoading] = useState(false);
  const { id, name, runningUntil } = timer;
  const isRunning = useTimeLeft(timer, (left) => left > 0);

  useEffect(() => {
    if (runningUntil && !isRunning) void endTimer(id, runningUntil);
  }, [id, runningUntil, isRunning]);

  const toggle = async () => {
    setLoading(true);
    setIsDisabled(true);
    try {
      await (isRunning ? stopTimer(timer) : startTimer(timer));
      await sleep(getProgressTime(countDevices(timer.tasks), MS_PER_DEVICE));
    } catch (error) {
      const title = t(isRunning ? 'timer:error:delete' : 'timer:error:save');
      show({ title, message: describeTimerFailure(error, t) });
    }
    setLoading(false);
    setIsDisabled(false);
  };

  return (
    <ScheduleRow
      name={name}
      icon={<TimerItemIcon iconColor={text} accentColor={tone} />}
      when={<TimeDisplay timer={timer} />}
      control={
        <Button
          size="s"
          outline
          text={t(isRunning ? 'timer:stop' : 'timer:start')}
          red={isRunning && !loading}
          green={!isRunning && !loading}
          loading={loading}
          disabled={isDisabled}
          onPress={toggle}
        />
      }
      onPress={onPress}
    />
  );
}
