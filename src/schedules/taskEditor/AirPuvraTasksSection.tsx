import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { getEffectById } from '#/devices/effects/effectsSlice';
import { getScenarioName } from '#/effects/getScenarioName';
import { ModeStrip } from '#/effects/ModeStrip';
import { runningModes } from '#/effects/runningModeInfo';
import { Select, TaskForLamp } from '#/icons';
import { TimerPickerModal } from '#/ui/pickers/TimerPickerModal';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { type AirPuvraTaskState, airPuvraActions } from './airPuvraTaskState';
import type { FieldDispatch } from './fieldActions';
import { TaskChoice, TaskRow, TaskSectionContainer, TaskSwitch } from './TaskSectionContainer';
import { TaskEditLocation } from './taskEdit';

interface AirPuvraTasksSectionProps {
  state: AirPuvraTaskState;
  dispatch: FieldDispatch;
  title: string;
  /** The small text above the headline of the scenario list. */
  overline?: string;
  location: TaskEditLocation;
}

/** The fields for an air purifier: whether it runs, and in which mode or scenario. */
export function AirPuvraTasksSection(props: AirPuvraTasksSectionProps) {
  const { state, dispatch, title, overline, location } = props;
  const { power, sceneId, runningModeActive, powerOffOption } = state;
  const { t } = useTranslation();
  const [, { text, card }] = useTheme(defaultStyleSheetFactory);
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
      {power && !sceneId && runningModeActive && (
        <ModeStrip
          chosen={state.runningMode}
          onChoose={(mode) => dispatch(airPuvraActions.setRunningMode(mode))}
        />
      )}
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

function Duration({ state: { duration }, dispatch }: PartProps) {
  const { t } = useTranslation();
  const [, { quiet }] = useTheme(defaultStyleSheetFactory);
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <TaskRow
        label={t('scene:duration')}
        subLabel={duration ? undefined : t('timer:duration_input_error_missing')}
        rightElement={
          duration ? t('timer:relative_time:minutes', { minutes: duration }) : <Select iconColor={quiet} />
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
