import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { AppScreens } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { buildScheduleTask } from './buildScheduleTask';
import { AirPuvraTasksSection } from './taskEditor/AirPuvraTasksSection';
import { lacksDuration } from './taskEditor/airPuvraTaskState';
import { DevicesRow } from './taskEditor/DevicesRow';
import { LampTasksSection } from './taskEditor/LampTasksSection';
import { TaskEditLocation } from './taskEditor/taskEdit';
import { useEditorHeader } from './taskEditor/useEditorHeader';
import { useTaskState } from './taskEditor/useTaskState';
import { VacuumCleanerTasksSection } from './taskEditor/VacuumCleanerTasksSection';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_TASK]: {
      header?: { overline?: string; headline?: string; paragraph?: string };
      /** Missing if a new task is created. */
      task?: ScheduleTask;
      /** Called with the saved task, after the screen has closed. */
      handleSubmitTask?(task: ScheduleTask): void;
      /** Missing for a new task. */
      handleRemoveTask?(): void;
      /** Devices that can't be chosen, because another task of the same routine or timer has them. */
      alreadyTaskedDevices?: readonly string[];
      /** Set to "routine" in routines, where devices without a free slot for another routine can't be chosen. */
      mainRoute?: string;
    };
  }
}

const LOCATION = TaskEditLocation.EDIT_TASK;

/** The editor for a task: what some devices do when a routine starts or a timer ends. */
export function EditTaskScreen() {
  const { params = {} } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_TASK>>();
  const { header = {}, handleSubmitTask, handleRemoveTask } = params;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const overline = header.overline ?? t('tasks:title');

  const state = useTaskState(LOCATION, params);
  const { lampState, vacuumCleanerState, airPuvraState, entityState } = state;
  const { selectedDevices } = entityState;
  const type = getDeviceTypeId(selectedDevices[0]?.productId);
  const isComplete =
    selectedDevices.length > 0 && !(type === DeviceTypes.PQ3 && lacksDuration(airPuvraState));

  const headerConfig = useEditorHeader(handleRemoveTask, t('tasks:title'), t('tasks:confirm_text'));

  const save = () => {
    if (!navigation.isFocused()) return;
    const task = buildScheduleTask({
      lamp: lampState,
      vacuum: vacuumCleanerState,
      airPuvra: airPuvraState,
      entities: entityState,
    });
    navigation.goBack();
    handleSubmitTask?.(task);
  };

  return (
    <ModalLayout headerConfig={headerConfig} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header
        center
        overline={overline}
        headline={header.headline ?? t('tasks:add_new_task')}
        paragraph={header.paragraph ?? t('tasks:add_new_paragraph')}
      />
      <View style={styles.form}>
        <DevicesRow
          label={t('tasks:device_select_label')}
          overline={overline}
          state={entityState}
          dispatch={state.entityDispatch}
          multipleTypeOfDeviceSelectionDisabled
          alreadyTaskedDevices={params.alreadyTaskedDevices}
          mainRoute={params.mainRoute}
        />
        {type === DeviceTypes.LIGHT && (
          <LampTasksSection
            state={lampState}
            dispatch={state.lampDispatch}
            entityState={entityState}
            location={LOCATION}
            title={t('tasks:task_control_label_lamp')}
            overline={overline}
          />
        )}
        {type === DeviceTypes.ZR2 && (
          <VacuumCleanerTasksSection
            state={vacuumCleanerState}
            dispatch={state.vacuumCleanerDispatch}
            location={LOCATION}
          />
        )}
        {type === DeviceTypes.PQ3 && (
          <AirPuvraTasksSection
            state={airPuvraState}
            dispatch={state.airPuvraDispatch}
            location={LOCATION}
            title={t('tasks:task_control_label_air_puvra')}
            overline={overline}
          />
        )}
        <Button text={t('tasks:save_task')} disabled={!isComplete} onPress={save} />
      </View>
    </ModalLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({ form: { gap: size.l, paddingBottom: size.l } }));
