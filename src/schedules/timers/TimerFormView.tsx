import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { z } from 'zod';
import { MS_IN_A_MINUTE } from '#/core/time';
import type { Timer } from '#/devices/schedules/timersSlice';
import { AppFormInput } from '#/ui/forms/AppFormInput';
import { AppDateTimePickerModal } from '../form/AppDateTimePickerModal';
import { ScheduleForm } from '../form/ScheduleForm';

export type TimerValues = Pick<Timer, 'name' | 'duration' | 'tasks'>;

interface TimerFormViewProps {
  initialValues: TimerValues;
  onSubmit(values: TimerValues): void;
  onDelete?(): void;
  headline?: string;
  isEditing?: boolean;
}

/** The shortest duration of a timer. It is stored if the user selects zero. */
const MIN_DURATION_MS = 1000;

const calculations = {
  duration: ({ hour, minute }: { hour: number; minute: number }) => (hour * 60 + minute) * MS_IN_A_MINUTE,
};

export function TimerFormView({
  initialValues,
  onSubmit,
  onDelete,
  headline,
  isEditing,
}: TimerFormViewProps) {
  const { t } = useTranslation();
  const { name, duration, tasks } = initialValues;
  const schema = useMemo(() => {
    const missing = t('timer:name_input_error_missing');
    return z.object({
      name: z.string(missing).refine((text) => text.trim() !== '', missing),
      duration: z
        .number(t('timer:duration_input_error_missing'))
        .min(0, t('timer:duration_input_error_range')),
      tasks: z.array(z.custom<TimerValues['tasks'][number]>()).min(1),
    });
  }, [t]);

  return (
    <ScheduleForm<TimerValues>
      overline={t('timer:title')}
      headline={headline ?? t('timer:add_timer')}
      saveText={t('timer:save_timer')}
      removeQuestion={t('timer:confirm_text')}
      initialValues={{ name, duration: duration === MIN_DURATION_MS ? 0 : duration, tasks }}
      validationSchema={schema}
      onSubmit={(values) => onSubmit({ ...values, duration: values.duration || MIN_DURATION_MS })}
      onRemove={onDelete}
      isEditing={isEditing}
    >
      <AppFormInput
        name="name"
        label={t('timer:name_input_label')}
        placeholder={t('timer:name_input_placeholder')}
        returnKeyType="next"
      />
      <AppDateTimePickerModal
        durationUnitLabel={t('timer:duration_input_label')}
        durationUnitCalculator={(values) => `${Number(values.duration) / MS_IN_A_MINUTE} min`}
        calculations={calculations}
      />
    </ScheduleForm>
  );
}
