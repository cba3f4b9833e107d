import { useTranslation } from 'react-i18next';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { formatTime } from '#/i18n/dates';
import { RoutineItemIcon } from '#/icons';
import { Label } from '#/ui/Label';
import { Toggle } from '#/ui/Toggle';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { describeDays } from '../describeDays';
import { ScheduleRow } from '../ScheduleRow';

interface RoutineItemProps {
  routine: Routine;
  handleTogglePress(isEnabled: boolean): void;
  onPress(): void;
}

export function RoutineItem({ routine, handleTogglePress, onPress }: RoutineItemProps) {
  const { t } = useTranslation();
  const [, { text, tone }] = useTheme(defaultStyleSheetFactory);
  const { name, isEnabled, dayOfWeek, hour, minute } = routine;
  return (
    <ScheduleRow
      name={name}
      icon={<RoutineItemIcon iconColor={text} accentColor={tone} />}
      when={<Label small text={`${describeDays(dayOfWeek, t)} ${formatTime(hour, minute)}`} />}
      control={<Toggle accessibilityLabel={name} value={isEnabled} onChange={handleTogglePress} />}
      onPress={onPress}
    />
  );
}
