import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { sleep } from '#/core/time';
import type { Timer } from '#/devices/schedules/timersSlice';
import { TimerItemIcon } from '#/icons';
import { useAlert } from '#/ui/alerts/AlertProvider';
import { Box } from '#/ui/Box';
import { Button } from '#/ui/Button';
import { Label } from '#/ui/Label';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { countDevices } from '../form/countDevices';
import { describeTimerFailure } from './describeTimerFailure';
import { startTimer, stopTimer } from './runTimer';
import { TimeDisplay } from './TimeDisplay';

/** How long the row waits for each device before it takes the next press. */
export const MS_FOR_A_DEVICE = 500;

interface TimerItemProps {
  timer: Timer;
  isDisabled: boolean;
  setIsDisabled(isDisabled: boolean): void;
  onPress(): void;
}

export function TimerItem({ timer, isDisabled, setIsDisabled, onPress }: TimerItemProps) {
  const { t } = useTranslation();
  const { show } = useAlert();
  const [styles, { text, accent }] = useTheme(sheet);
  const [loading, setLoading] = useState(false);
  const { name } = timer;
  const isRunning = Boolean(timer.runningUntil);

  const toggle = async () => {
    setLoading(true);
    setIsDisabled(true);
    try {
      await (isRunning ? stopTimer(timer) : startTimer(timer));
      await sleep(countDevices(timer.tasks) * MS_FOR_A_DEVICE);
    } catch (error) {
      const title = isRunning ? 'Deleting Timer Failed' : 'Saving Timer Failed';
      show({ title, message: describeTimerFailure(error, t) });
    }
    setLoading(false);
    setIsDisabled(false);
  };

  return (
    <Box style={styles.card}>
      <Touchable accessibilityLabel={name} accessibilityHint={name} onPress={onPress} style={styles.row}>
        <TimerItemIcon iconColor={text} accentColor={accent} />
        <View style={styles.texts}>
          <Label text={name} numberOfLines={1} />
          <TimeDisplay timer={timer} />
        </View>
      </Touchable>
      <Button
        size="s"
        outline
        text={t(isRunning ? 'timer:stop' : 'timer:start')}
        red={isRunning && !loading}
        green={!isRunning && !loading}
        loading={loading}
        disabled={isDisabled}
        onPress={toggle}
        style={styles.button}
      />
    </Box>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  card: { padding: 0, alignItems: 'center' },
  row: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: size.l,
    padding: size.l,
    borderRadius: 16,
  },
  texts: { flex: 1, gap: 4 },
  button: { marginRight: size.l },
}));
