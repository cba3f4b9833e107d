import { useTranslation } from 'react-i18next';
import { ModeSelectionComponent, SuctionPowerComponent } from '#/control/appliances/VacuumChoices';
import { TaskForVacuumCleaner } from '#/icons';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import type { FieldDispatch } from './fieldActions';
import { TaskSectionContainer, TaskSwitch } from './TaskSectionContainer';
import type { TaskEditLocation } from './taskEdit';
import { type VacuumTaskState, vacuumActions } from './vacuumTaskState';

interface VacuumCleanerTasksSectionProps {
  state: VacuumTaskState;
  dispatch: FieldDispatch;
  title?: string;
  /** Has no effect, since the fields are the same in all editors. */
  location?: TaskEditLocation;
}

/** The fields for a robot vacuum: returning to its dock, or cleaning with a mode and a suction power. */
export function VacuumCleanerTasksSection({ state, dispatch, title }: VacuumCleanerTasksSectionProps) {
  const { vacuumCleanerStart: isStarting, vacuumCleanerDockStatus: isDocking } = state;
  const { t } = useTranslation();
  const [styles, { text, card }] = useTheme(sheet);

  const changeDock = () => {
    if (isDocking) dispatch(vacuumActions.setMode(undefined));
    dispatch(vacuumActions.setDock(!isDocking));
  };
  const changeStart = () => {
    dispatch(vacuumActions.setStart(!isStarting));
    if (!isStarting) return;
    dispatch(vacuumActions.setMode(undefined));
    dispatch(vacuumActions.setSuctionPower(undefined));
  };

  return (
    <TaskSectionContainer
      title={title || t('tasks:task_control_label_vc')}
      icon={<TaskForVacuumCleaner iconColor={text} cardColor={card} />}
    >
      {!isStarting && <TaskSwitch label="Dock" value={isDocking} onChange={changeDock} />}
      {!isDocking && <TaskSwitch label={t('tasks:start_label')} value={isStarting} onChange={changeStart} />}
      {!isDocking && isStarting && (
        <>
          <ModeSelectionComponent
            activeMode={state.vacuumCleanerMode}
            handleSelectFn={(mode) => dispatch(vacuumActions.setMode(mode))}
            accordionContainerStyle={styles.row}
          />
          <SuctionPowerComponent
            activeSuctionPower={state.vacuumCleanerSuctionPower}
            handleSelectFn={(level) => dispatch(vacuumActions.setSuctionPower(level))}
            accordionContainerStyle={styles.row}
          />
        </>
      )}
    </TaskSectionContainer>
  );
}

const sheet = createThemedStyles(({ brightness }) => ({
  row: {
    borderRadius: 0,
    backgroundColor: 'transparent',
    borderTopWidth: 1,
    borderTopColor: brightness,
  },
}));
