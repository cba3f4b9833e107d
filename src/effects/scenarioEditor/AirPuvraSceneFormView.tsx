import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { z } from 'zod';
import type { AppScreens } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { airPuvraVendorScenarioIds, phasesToCommands } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { Button } from '#/ui/Button';
import { AppForm } from '#/ui/forms/AppForm';
import { AppFormInput } from '#/ui/forms/AppFormInput';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { Header } from '#/ui/Header';
import { Label } from '#/ui/Label';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { useRemovalHeader } from '#/ui/layouts/useRemovalHeader';
import { RoundIcon } from '#/ui/RoundIcon';
import { RowCard } from '#/ui/RowCard';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { getScenarioName } from '../getScenarioName';
import type { EditedEffect } from '../mergeEffect';
import { initialScenarioEvent, useAddPhase, useScenarioEvents } from './AirpuvraScenarioProvider';
import { ScenarioItem } from './ScenarioItem';

interface AirPuvraSceneFormViewProps {
  /** The stored scenario. Missing for a new one. */
  initialValues?: Effect;
  headline?: string;
  isSaving: boolean;
  /** `opened` is what `scenario` was before the user's changes. */
  onSave(scenario: EditedEffect, opened: EditedEffect): void;
  onRemove?(): void;
}

export function AirPuvraSceneFormView(props: AirPuvraSceneFormViewProps) {
  const { initialValues, isSaving, onSave, onRemove } = props;
  const { t } = useTranslation();
  const { headline = t('scene:headline_add') } = props;
  const [styles] = useTheme(sheet);
  const { navigate } = useNavigation<NavigationProp<AppScreens>>();
  const { scenarioEvents } = useScenarioEvents();
  const addPhase = useAddPhase();
  const [icon, setIcon] = useState(initialValues?.icon ?? 'scene_star');
  const duration = scenarioEvents.reduce((sum, phase) => sum + phase.duration, 0);

  const schema = useMemo(() => {
    const missing = t('device_group:edit:enter_name');
    return z.object({ label: z.string(missing).trim().min(1, missing) });
  }, [t]);

  const storedLabel = initialValues?.label ?? '';
  const shownLabel = getScenarioName(storedLabel, t);
  const buildScenario = (label: string): EditedEffect => ({
    id: initialValues?.id,
    // If the name of a built-in scenario wasn't changed, it stays translated.
    label: label === shownLabel ? storedLabel : label,
    commands: phasesToCommands(scenarioEvents),
    colors: ['#FFFFFF'],
    duration,
    air_purifier: true,
    icon,
  });
  const [opened] = useState(() => buildScenario(shownLabel));

  const isOwn = initialValues !== undefined && !airPuvraVendorScenarioIds.includes(initialValues.id);
  const headerConfig = useRemovalHeader({
    onRemove: isOwn ? onRemove : undefined,
    title: t('common:confirm'),
    question: t('scene:confirm_text'),
  });

  return (
    <AppForm
      initialValues={{ label: shownLabel }}
      validationSchema={schema}
      onSubmit={({ label }) => onSave(buildScenario(label), opened)}
    >
      <ModalLayout
        withFormContext
        headerConfig={headerConfig}
        screenBehavior={preDefinedScreenBehaviorCombinations.inputWithKeyboardDismiss}
      >
        <Header overline={t('scene:overline')} headline={headline} />
        <AppFormInput
          name="label"
          label={t('routine:name_input_label')}
          placeholder={t('routine:name_input_label')}
          returnKeyType="next"
        />
        <View style={styles.icon}>
          <RowCard
            rows={[
              {
                label: t('scene:icon'),
                rightElement: <RoundIcon icon={icon} wrapperSize={32} />,
                onPress: () =>
                  navigate(ModalRoute.SELECT_SCENE_ICON, { selectedIcon: icon, setSelectedIcon: setIcon }),
              },
            ]}
          />
        </View>
        {scenarioEvents.length > 0 && <Label secondary text={t('common:phases')} style={styles.phases} />}
        {scenarioEvents.map((phase) => (
          <ScenarioItem key={phase.key} phase={phase} />
        ))}
        <View style={styles.buttons}>
          <Button outline text={t('common:add_phase')} onPress={() => addPhase(initialScenarioEvent)} />
          {/* A scenario without a duration would repeat without a pause until someone stops it. */}
          <AppSubmitButton text={t('common:save')} isSubmitting={isSaving} disabled={duration === 0} />
        </View>
      </ModalLayout>
    </AppForm>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  icon: { marginVertical: size.l },
  phases: { marginBottom: size.m },
  buttons: { gap: size.l, marginTop: size.s, marginBottom: size.xl },
}));
