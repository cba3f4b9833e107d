import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { getScenarioName } from '#/effects/getScenarioName';
import { runningModes } from '#/effects/runningModeInfo';
import { Select, TaskForLamp } from '#/icons';
import { TimerPickerModal } from '#/ui/pickers/TimerPickerModal';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { type AirPuvraTaskState, airPuvraActions } from './airPuvraTaskState';
import type { FieldDispatch } from './fieldActions';
import { TaskChoice, TaskRow, TaskSectionContainer, TaskSwitch } from './TaskSectionContainer';
import { TaskEditLocation } from './taskEdit';

interface AirPuvraTasksSectionProps {
  state: AirPuvraTaskState;
  dispatch: FieldDispatch;
  title: string;
  /** Stands above the scenarios to choose from. */
  overline?: string;
  location: TaskEditLocation;
}

/** Whether an air purifier runs: in one mode, or through a scenario. */
export function AirPuvraTasksSection(props: AirPuvraTasksSectionProps) {
  const { state, dispatch, title, overline, location } = props;
  const { power, sceneId, runningModeActive, powerOffOption } = state;
  const { t } = useTranslation();
  const [, { text, card }] = useTheme(sheet);
  const scenario = useSelector(getEffectById(sceneId));
  const isTask = location === TaskEditLocation.EDIT_TASK;

  const changeMode = (isActive: boolean) => {
    dispatch(airPuvraActions.setRunningModeActive(isActive));
    if (isActive) dispatch(airPuvraActions.setRunningMode(runningModes[1]?.mode));
  };
  const chooseScenario = () =>
    navigate(ModalRoute.SELECT_SCENARIO, {
      handleSelectScenario: (id) => dispatch(airPuvraActions.setSceneId(id)),
      selectedScenario: sceneId,
      header: { overline },
    });

  return (
    <TaskSectionContainer title={title} icon={<TaskForLamp iconColor={text} cardColor={card} />}>
      <TaskSwitch
        label={t('tasks:power_label')}
        value={power}
        onChange={() => dispatch(airPuvraActions.setPower(!power))}
      />
      {power && !sceneId && (
        <TaskSwitch label={t('tasks:mode_label')} value={runningModeActive} onChange={changeMode} />
      )}
      {power && !sceneId && runningModeActive && <ModeStrip state={state} dispatch={dispatch} />}
      {power && !sceneId && isTask && <Duration state={state} dispatch={dispatch} />}
      {power && !runningModeActive && (
        <TaskChoice
          label={t('tasks:scene_label')}
          chosen={sceneId ? getScenarioName(scenario?.label ?? '', t) : undefined}
          onPress={chooseScenario}
          onClear={() => dispatch(airPuvraActions.setSceneId(undefined))}
        />
      )}
      {power && isTask && (
        <TaskSwitch
          label={t('tasks:off_after_routine')}
          value={powerOffOption}
          onChange={() => dispatch(airPuvraActions.setPowerOffOption(!powerOffOption))}
        />
      )}
    </TaskSectionContainer>
  );
}

type PartProps = Pick<AirPuvraTasksSectionProps, 'state' | 'dispatch'>;

function ModeStrip({ state, dispatch }: PartProps) {
  const { t } = useTranslation();
  const [styles, { button, text }] = useTheme(sheet);
  return (
    <View style={styles.strip}>
      {runningModes.map(({ mode, icon: Icon }, index) => (
        <Touchable
          key={mode}
          accessibilityLabel={t(`air_puvra:running_modes:${mode}`)}
          selected={mode === state.runningMode}
          onPress={() => dispatch(airPuvraActions.setRunningMode(mode))}
          style={[
            styles.mode,
            index < runningModes.length - 1 && styles.line,
            mode === state.runningMode && styles.chosen,
          ]}
        >
          <Icon size={28} iconColor={mode === state.runningMode ? button.text : text} />
        </Touchable>
      ))}
    </View>
  );
}

function Duration({ state: { duration }, dispatch }: PartProps) {
  const { t } = useTranslation();
  const [, { disabled }] = useTheme(sheet);
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <TaskRow
        label={t('scene:duration')}
        rightElement={
          duration ? t('timer:relative_time:minutes', { minutes: duration }) : <Select iconColor={disabled} />
        }
        onPress={() => setIsOpen(!isOpen)}
      />
      <TimerPickerModal
        showPicker={isOpen}
        label={t('scene:duration')}
        initialValue={duration ? { hour: Math.floor(duration / 60), minute: duration % 60 } : { minute: 10 }}
        handleBackdropPress={() => setIsOpen(false)}
        onSave={({ hour, minute }) => dispatch(airPuvraActions.setDuration(hour * 60 + minute))}
      />
    </>
  );
}

const sheet = createThemedStyles(({ brightness, primary }) => ({
  strip: { flexDirection: 'row', height: 48, borderTopWidth: 1, borderTopColor: brightness },
  mode: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  line: { borderRightWidth: 1, borderRightColor: brightness },
  chosen: { backgroundColor: primary },
}));
