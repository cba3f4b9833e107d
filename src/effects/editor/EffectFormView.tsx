import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { z } from 'zod';
import type { Effect } from '#/devices/effects/effect';
import { SortableList } from '#/platform/SortableList';
import { AppForm } from '#/ui/forms/AppForm';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { actionHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { KeyboardAwareScrollView } from '#/ui/scroll/ScrollView';
import type { EditedEffect } from '../mergeEffect';
import { describeSorting } from './describeSorting';
import { EffectHeading } from './EffectHeading';
import { EffectItem } from './EffectItem';
import { EffectOptions } from './EffectOptions';
import { useEffectActions, useEffectState, useSelectedSound } from './EffectProvider';
import { type EffectFamilies, getStepColor, toCommands } from './effectSteps';
import { PreviewView } from './PreviewView';

interface EffectFormViewProps {
  /** The stored effect. For a new effect, only its families. */
  initialValues: EffectFamilies & Partial<Effect>;
  headline: string;
  isSaving: boolean;
  /** `opened` is the effect before the user's changes. */
  onSave(effect: EditedEffect, opened: EditedEffect): void;
  onRemove?(): void;
  onDouble?(effect: EditedEffect): void;
}

/** The editor for light effects. The screen around it saves the result. */
export function EffectFormView(props: EffectFormViewProps) {
  const { initialValues, headline, isSaving, onSave, onRemove, onDouble } = props;
  const { t } = useTranslation();
  const steps = useEffectState(({ colorEffects }) => colorEffects);
  const { setColorEffects } = useEffectActions();
  const selectedSound = useSelectedSound();
  const [sound, setSound] = useState(selectedSound);
  /** Used to place the preview below the heading, next to the first step. */
  const [headingHeight, setHeadingHeight] = useState(116);

  const buildEffect = (label: string): EditedEffect => {
    const { id, rgb_cwww, cwww, rgb } = initialValues;
    const colors = steps.length === 0 && !initialValues.colors ? ['#FFFFFF'] : steps.map(getStepColor);
    return { id, label: label.trim(), commands: toCommands(steps), colors, rgb_cwww, cwww, rgb, sound };
  };

  const [opened] = useState(() => buildEffect(initialValues.label ?? ''));

  const schema = useMemo(() => {
    const missing = t('effect:name_input_error_missing');
    return z.object({ label: z.string(missing).trim().min(1, missing) });
  }, [t]);
  const hasSteps = steps.length > 0;
  const headerConfig = useMemo(() => {
    const save = (
      <AppSubmitButton
        size="s"
        text={t('common:save')}
        isSubmitting={isSaving}
        disableWhenInvalid
        disabled={!hasSteps}
      />
    );
    return actionHeader('close', save);
  }, [t, isSaving, hasSteps]);

  const sortingTexts = useMemo(() => describeSorting(t), [t]);

  return (
    <AppForm
      initialValues={{ label: initialValues.label ?? '' }}
      validationSchema={schema}
      validateOnMount
      onSubmit={({ label }) => onSave(buildEffect(label), opened)}
    >
      <ModalLayout
        headerConfig={headerConfig}
        screenBehavior={preDefinedScreenBehaviorCombinations.defaultWithKeyboardDismiss}
        withFormContext
      >
        <PreviewView top={headingHeight} />
        <View style={{ flex: 1, width: '92%' }}>
          <KeyboardAwareScrollView>
            <EffectHeading
              headline={headline}
              onLayout={({ nativeEvent }) => setHeadingHeight(nativeEvent.layout.height)}
            />
            <SortableList
              items={steps}
              texts={sortingTexts}
              onSort={setColorEffects}
              renderItem={(step) => <EffectItem effect={step} families={initialValues} />}
            />
            <EffectOptions
              families={initialValues}
              sound={sound}
              onChangeSound={setSound}
              onRemove={onRemove}
              onDouble={onDouble && ((label) => onDouble(buildEffect(label)))}
            />
          </KeyboardAwareScrollView>
        </View>
      </ModalLayout>
    </AppForm>
  );
}
