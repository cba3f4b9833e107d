/*
 * Collects a target, a title and the wanted actions for a new voice shortcut. The selection and
 * the settings per device type live in one task state: the selection screen writes to it through
 * functions passed as route parameters, the task sections through their dispatch functions.
 * buildShortcut turns this state into a record, on each render to see whether submitting is
 * possible, and on submit with the real title. The record then goes to the voice service, and the
 * form closes when the dialog reports back.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { z } from 'zod';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import { type AppScreens, navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { composeSelectionName } from '#/devices/composeSelectionName';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { voiceShortcuts } from '#/platform/voiceShortcuts';
import { AirPuvraTasksSection } from '#/schedules/taskEditor/AirPuvraTasksSection';
import { entityActions } from '#/schedules/taskEditor/entitySelectionState';
import { LampTasksSection } from '#/schedules/taskEditor/LampTasksSection';
import { TaskEditLocation } from '#/schedules/taskEditor/taskEdit';
import { useTaskState } from '#/schedules/taskEditor/useTaskState';
import { VacuumCleanerTasksSection } from '#/schedules/taskEditor/VacuumCleanerTasksSection';
import { AppForm } from '#/ui/forms/AppForm';
import { AppFormInput } from '#/ui/forms/AppFormInput';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { Header } from '#/ui/Header';
import { Label } from '#/ui/Label';
import { ListItem } from '#/ui/ListItem';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { buildShortcut, hasType } from './buildShortcut';

/**
 * Given to the task state and to the three task sections alike, so that they agree on where the
 * task is edited.
 */
const LOCATION = TaskEditLocation.SIRI;

/** Lets the user choose what a device or group does when a shortcut is spoken, and passes that to the voice service. */
export function AddSiriShortcutScreen() {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const presets = useConfigColorsAndTemperatures();
  const state = useTaskState(LOCATION, {});
  const {
    lampState: lamp,
    vacuumCleanerState: vacuum,
    airPuvraState: airPuvra,
    entityState: entities,
  } = state;
  const { selectedDevices, selectedDeviceGroups } = entities;
  const draft = { entities, lamp, vacuum, airPuvra };
  // Trimming comes before the length check, so a title of three spaces becomes empty and is
  // refused with the same text as a missing one.
  const schema = useMemo(() => {
    const missing = t('siri:enter_title');
    return z.object({ title: z.string(missing).trim().min(1, missing) });
  }, [t]);

  // The selection screen calls both functions when the user confirms, so devices and groups are
  // updated together. Leaving it without confirming changes nothing here.
  const selectDevices = () =>
    navigate(ModalRoute.SIRI_SELECT_DEVICES, {
      handleSelectDevices: entityActions.setSelectedDevices(state.entityDispatch),
      handleSelectDeviceGroups: entityActions.setSelectedDeviceGroups(state.entityDispatch),
    });

  const presentShortcut = ({ title }: { title: string }) => {
    const record = buildShortcut(draft, presets, title);
    // Nothing can be presented without a record or without a voice service. The focus check drops
    // a submit that arrives when another screen is in front, for example once this one has begun
    // to close.
    if (!record || !voiceShortcuts || !navigation.isFocused()) return;
    voiceShortcuts.donate(record);
    voiceShortcuts.suggest([record]);
    // The callback runs at a later time, so it goes back only while this form is in front.
    // Otherwise it could close a different screen.
    voiceShortcuts.present(record, () => navigation.isFocused() && navigation.goBack());
  };

  // The title starts empty, so validating on mount disables the button from the beginning. The
  // button also needs a record, which is tried with an empty title because the schema already
  // covers the title. The title field appears once a device is selected. The conditions of the
  // task sections are independent, so a group with a lamp and a vacuum cleaner shows both
  // sections.
  return (
    <AppForm
      initialValues={{ title: '' }}
      validationSchema={schema}
      validateOnMount
      onSubmit={presentShortcut}
    >
      <ModalLayout
        headerConfig={backHeader}
        screenBehavior={preDefinedScreenBehaviorCombinations.inputWithKeyboardDismiss}
      >
        <Header overline={t('setting:overline')} headline={t('siri:siri_shortcuts')} />
        <View style={styles.form}>
          <ListItem
            label={t('tasks:device_select_label')}
            rightElement={
              <Label
                small
                numberOfLines={1}
                text={composeSelectionName(selectedDevices, [], selectedDeviceGroups)}
                style={[styles.selection, selectedDevices.length === 0 && styles.empty]}
              />
            }
            onPress={selectDevices}
          />
          {selectedDevices.length > 0 && (
            <View>
              <Label secondary text={t('common:title')} />
              <AppFormInput name="title" placeholder={t('siri:title_placeholder')} returnKeyType="done" />
            </View>
          )}
          {hasType(selectedDevices, DeviceTypes.LIGHT) && (
            <LampTasksSection
              state={lamp}
              dispatch={state.lampDispatch}
              entityState={entities}
              location={LOCATION}
              title={t('siri:lamp')}
              overline={t('tasks:title')}
            />
          )}
          {hasType(selectedDevices, DeviceTypes.ZR2) && (
            <VacuumCleanerTasksSection
              state={vacuum}
              dispatch={state.vacuumCleanerDispatch}
              location={LOCATION}
              title={t('siri:vacuum')}
            />
          )}
          {hasType(selectedDevices, DeviceTypes.PQ3) && (
            <AirPuvraTasksSection
              state={airPuvra}
              dispatch={state.airPuvraDispatch}
              location={LOCATION}
              title={t('tasks:task_control_label_air_puvra')}
              overline={t('tasks:title')}
            />
          )}
          <AppSubmitButton
            text={t('siri:suggest_shortcuts')}
            disableWhenInvalid
            disabled={!buildShortcut(draft, presets, '')}
          />
        </View>
      </ModalLayout>
    </AppForm>
  );
}

const sheet = createThemedStyles(({ accent, quiet, size }) => ({
  form: { gap: size.l, paddingBottom: size.l },
  selection: { flexShrink: 1, maxWidth: '65%', color: accent },
  empty: { color: quiet },
}));
