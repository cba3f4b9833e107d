import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { StyleSheet, View } from 'react-native';
import type { z } from 'zod';
import type { PartRules } from '#/core/recordParts';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { CircularActivityIndicator } from '#/ui/CircularActivityIndicator';
import { AppForm } from '#/ui/forms/AppForm';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { Header } from '#/ui/Header';
import { Label } from '#/ui/Label';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { useRemovalHeader } from '#/ui/layouts/useRemovalHeader';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { TasksSection } from './TasksSection';

/** The form values that routines and timers have in common. */
export interface ScheduleValues {
  name: string;
  tasks: ScheduleTask[];
}

interface ScheduleFormProps<Values extends ScheduleValues> {
  overline: string;
  headline: string;
  saveText: string;
  removeQuestion: string;
  initialValues: Values;
  mergeRules?: PartRules;
  validationSchema: z.ZodType;
  onSubmit(values: Values): void;
  /** Missing for a new routine or timer. */
  onRemove?(): void;
  /** Whether the change is being sent to the devices. The form is locked during this time. */
  isEditing?: boolean;
  mainRoute?: 'routine';
  /** The fields above the tasks. */
  children: ReactNode;
}

/** The form for a routine or a timer. */
export function ScheduleForm<Values extends ScheduleValues>(props: ScheduleFormProps<Values>) {
  const { overline, headline, removeQuestion, initialValues, onSubmit, onRemove, isEditing = false } = props;
  const { t } = useTranslation();
  const [styles, { accent }] = useTheme(sheet);
  const navigation = useNavigation();

  const headerConfig = useRemovalHeader({
    onRemove,
    title: '',
    question: removeQuestion,
    disabled: isEditing,
  });

  return (
    <AppForm<Values>
      initialValues={{
        ...initialValues,
        // All devices of a task may have been removed from the home.
        tasks: initialValues.tasks.filter(({ devices }) => devices.length > 0),
      }}
      mergeRules={props.mergeRules}
      validationSchema={props.validationSchema}
      validateOnMount
      onSubmit={(values) => {
        // Ignores a second press while the form slides away.
        if (navigation.isFocused()) onSubmit(values);
      }}
    >
      <View {...{ inert: isEditing }} style={[styles.screen, isEditing && styles.waiting]}>
        <ModalLayout
          headerConfig={headerConfig}
          screenBehavior={preDefinedScreenBehaviorCombinations.inputWithKeyboardDismiss}
        >
          <Header overline={overline} headline={headline} />
          <View style={styles.fields}>
            {props.children}
            <Label secondary text={t('tasks:title')} />
            <TasksSection overline={overline} mainRoute={props.mainRoute} />
            <AppSubmitButton disableWhenInvalid text={props.saveText} />
          </View>
        </ModalLayout>
      </View>
      {isEditing && (
        <View
          accessibilityRole="progressbar"
          accessibilityLabel={t('spoken:saving')}
          style={[StyleSheet.absoluteFill, styles.progress]}
        >
          <CircularActivityIndicator radius={23} strokeWidth={3} color={accent} />
        </View>
      )}
    </AppForm>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  screen: { flex: 1 },
  waiting: { opacity: 0.3 },
  fields: { gap: size.l, paddingBottom: size.l },
  progress: { alignItems: 'center', justifyContent: 'center' },
}));
