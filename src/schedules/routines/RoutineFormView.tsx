import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { z } from 'zod';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { formatTime } from '#/i18n/dates';
import { AppDateTimePickerModal } from '../form/AppDateTimePickerModal';
import { AppDayOfWeek } from '../form/AppDayOfWeek';
import { ScheduleForm } from '../form/ScheduleForm';
import { useShortDays } from '../form/useShortDays';

/** The values in the form. The caller adds the id, and whether the routine is enabled. */
export type RoutineValues = Omit<Routine, 'id' | 'isEnabled' | 'type'>;

interface RoutineFormViewProps {
  initialValues?: RoutineValues;
  onSave(routine: RoutineValues): void;
  onRemove?(): void;
  headline?: string;
  isEditing?: boolean;
}

function createValues(): RoutineValues {
  const now = new Date();
  return { name: '', dayOfWeek: [], hour: now.getHours(), minute: now.getMinutes(), tasks: [] };
}

const mergeRules = { together: [['hour', 'minute']], entries: ['dayOfWeek'] };

const calculations = {
  hour: ({ hour }: { hour: number }) => hour,
  minute: ({ minute }: { minute: number }) => minute,
};

export function RoutineFormView({ initialValues, onSave, headline, ...rest }: RoutineFormViewProps) {
  const { t } = useTranslation();
  const [created] = useState(createValues);
  const { name, dayOfWeek, hour, minute, tasks } = initialValues ?? created;
  const schema = useMemo(() => {
    const missing = t('device_group:edit:enter_name');
    return z.object({
      name: z.string(missing).trim().min(1, missing),
      dayOfWeek: z.array(z.number()).min(1),
      hour: z.number().min(0).max(24),
      minute: z.number().min(0).max(60),
      tasks: z.array(z.custom<ScheduleTask>()).min(1),
    });
  }, [t]);

  return (
    <ScheduleForm
      overline={t('routine:title')}
      headline={headline ?? t('routine:add_new_routine')}
      saveText={t('routine:save_routine')}
      removeQuestion={t('routine:confirm_text')}
      initialValues={{ name, dayOfWeek, hour, minute, tasks }}
      mergeRules={mergeRules}
      validationSchema={schema}
      onSubmit={onSave}
      mainRoute="routine"
      {...rest}
    >
      <AppDayOfWeek
        name="dayOfWeek"
        label={t('routine:name_input_label')}
        placeholder={t('routine:name_input_label')}
        labelDaysInput={t('routine:days_input_label')}
        daysOfWeek={useShortDays()}
      />
      <AppDateTimePickerModal
        durationUnitLabel={t('routine:routine_time_title')}
        durationUnitCalculator={({ hour, minute }) => formatTime(Number(hour), Number(minute))}
        calculations={calculations}
      />
    </ScheduleForm>
  );
}
