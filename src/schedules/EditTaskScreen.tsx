import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useReducer } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import type { AppScreens } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { getDevices } from '#/devices/devicesSlice';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { getRooms } from '#/devices/roomsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { buildScheduleTask } from './buildScheduleTask';
import { AirPuvraTasksSection } from './taskEditor/AirPuvraTasksSection';
import { airPuvraReducer, generateAirPuvraInitialState } from './taskEditor/airPuvraTaskState';
import { DevicesRow } from './taskEditor/DevicesRow';
import { entityReducer, generateEntityInitialState } from './taskEditor/entitySelectionState';
import { LampTasksSection } from './taskEditor/LampTasksSection';
import { generateLampInitialState, lampReducer } from './taskEditor/lampTaskState';
import { TaskEditLocation } from './taskEditor/taskEdit';
import { useEditorHeader } from './taskEditor/useEditorHeader';
import { VacuumCleanerTasksSection } from './taskEditor/VacuumCleanerTasksSection';
import { generateVacuumInitialState, vacuumCleanerReducer } from './taskEditor/vacuumTaskState';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_TASK]: {
      header?: { overline?: string; headline?: string; paragraph?: string };
      /** Absent for a new one. */
      task?: ScheduleTask;
      /** Called when the screen has closed. */
      handleSubmitTask?(task: ScheduleTask): void;
      /** For a task that is there already. */
      handleRemoveTask?(): void;
      /** Devices that have a task of their own beside this one. */
      alreadyTaskedDevices?: readonly string[];
      /** "routine" where every device needs a free slot. */
      mainRoute?: string;
    };
  }
}

const LOCATION = TaskEditLocation.EDIT_TASK;

/** Says what some devices do when a routine or timer comes to it. */
export function EditTaskScreen() {
  const { params = {} } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_TASK>>();
  const { header = {}, handleSubmitTask, handleRemoveTask } = params;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const overline = header.overline ?? t('tasks:title');

  const { colors, temperatures } = useConfigColorsAndTemperatures();
  const [lamp, dispatchLamp] = useReducer(lampReducer, params, () =>
    generateLampInitialState(LOCATION, params, colors, temperatures),
  );
  const [vacuum, dispatchVacuum] = useReducer(vacuumCleanerReducer, params, () =>
    generateVacuumInitialState(LOCATION, params),
  );
  const [airPuvra, dispatchAirPuvra] = useReducer(airPuvraReducer, params, () =>
    generateAirPuvraInitialState(LOCATION, params),
  );
  const [entities, dispatchEntities] = useReducer(entityReducer, params, () => {
    const state = getState();
    const home = { devices: getDevices(state), deviceGroups: getDeviceGroups(state), rooms: getRooms(state) };
    return generateEntityInitialState(LOCATION, home, params);
  });
  const { selectedDevices } = entities;
  const type = getDeviceTypeId(selectedDevices[0]?.productId);

  const headerConfig = useEditorHeader(handleRemoveTask, t('tasks:title'), t('tasks:confirm_text'));

  const save = () => {
    if (!navigation.isFocused()) return;
    const task = buildScheduleTask({ lamp, vacuum, airPuvra, entities });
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
          state={entities}
          dispatch={dispatchEntities}
          multipleTypeOfDeviceSelectionDisabled
          alreadyTaskedDevices={params.alreadyTaskedDevices}
          mainRoute={params.mainRoute}
        />
        {type === DeviceTypes.LIGHT && (
          <LampTasksSection
            state={lamp}
            dispatch={dispatchLamp}
            entityState={entities}
            location={LOCATION}
            title={t('tasks:task_control_label_lamp')}
            overline={overline}
          />
        )}
        {type === DeviceTypes.ZR2 && (
          <VacuumCleanerTasksSection state={vacuum} dispatch={dispatchVacuum} location={LOCATION} />
        )}
        {type === DeviceTypes.PQ3 && (
          <AirPuvraTasksSection
            state={airPuvra}
            dispatch={dispatchAirPuvra}
            location={LOCATION}
            title={t('tasks:task_control_label_air_puvra')}
            overline={overline}
          />
        )}
        <Button text={t('tasks:save_task')} disabled={selectedDevices.length === 0} onPress={save} />
      </View>
    </ModalLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({ form: { gap: size.l, paddingBottom: size.l } }));
