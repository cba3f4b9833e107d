import {
  CleaningModes,
  CleaningStatus,
  SuctionPowerLevels,
  VacuumCleanerWorkingModes,
} from '#/devices/vacuum';
import { fieldsOf } from './fieldActions';
import { getEditedState, TaskEditLocation, type TaskEditParams } from './taskEdit';

/** The values of an editor's fields for robot vacuums. */
export interface VacuumTaskState {
  vacuumCleanerStart: boolean;
  /** Only older tasks contain this. The editor neither shows nor saves it. */
  vacuumCleanerBeeping?: boolean;
  vacuumCleanerDockStatus: boolean;
  vacuumCleanerMode?: number;
  vacuumCleanerSuctionPower?: number;
}

export const VacuumTaskActionVariants = {
  SET_VACUUMCLEANER_START: 'setVacuumCleanerStart',
  SET_VACUMMCLEANER_BEEPING: 'setVacuumCleanerBeeping',
  SET_VACUUMCLEANER_DOCK_STATUS: 'setVacuumCleanerDockStatus',
  SET_VACUUMCLEANER_MODE: 'setVacuumCleanerMode',
  SET_VACUUMCLEANER_SUCTION_POWER: 'setVacuumCleanerSuctionPower',
} as const;

const { reducer, actionOf } = fieldsOf<VacuumTaskState>()({
  setVacuumCleanerStart: 'vacuumCleanerStart',
  setVacuumCleanerBeeping: 'vacuumCleanerBeeping',
  setVacuumCleanerDockStatus: 'vacuumCleanerDockStatus',
  setVacuumCleanerMode: 'vacuumCleanerMode',
  setVacuumCleanerSuctionPower: 'vacuumCleanerSuctionPower',
});

export const vacuumCleanerReducer = reducer;

export const vacuumActions = {
  setStart: actionOf(VacuumTaskActionVariants.SET_VACUUMCLEANER_START),
  setBeeping: actionOf(VacuumTaskActionVariants.SET_VACUMMCLEANER_BEEPING),
  setDock: actionOf(VacuumTaskActionVariants.SET_VACUUMCLEANER_DOCK_STATUS),
  setMode: actionOf(VacuumTaskActionVariants.SET_VACUUMCLEANER_MODE),
  setSuctionPower: actionOf(VacuumTaskActionVariants.SET_VACUUMCLEANER_SUCTION_POWER),
};

const DEFAULT_VACUUM_CLEANER_MODE = CleaningModes.SMART;
const DEFAULT_VACUUM_CLEANER_SUCTION_POWER = SuctionPowerLevels.NORMAL;

export function generateVacuumInitialState(
  location: TaskEditLocation,
  params: TaskEditParams,
): VacuumTaskState {
  if (location === TaskEditLocation.EDIT_TASK) {
    const task = params.task?.vacuumCleanerTask;
    const isDocking = task?.dock ?? false;
    const cleaning = task && !task.dock ? task : undefined;
    return {
      vacuumCleanerStart: task?.start ?? !isDocking,
      vacuumCleanerBeeping: task?.beeping ?? false,
      vacuumCleanerDockStatus: isDocking,
      vacuumCleanerMode: cleaning?.mode,
      vacuumCleanerSuctionPower: cleaning?.suctionPower,
    };
  }
  if (location === TaskEditLocation.SIRI)
    return {
      vacuumCleanerStart: false,
      vacuumCleanerDockStatus: false,
      vacuumCleanerMode: DEFAULT_VACUUM_CLEANER_MODE,
      vacuumCleanerSuctionPower: DEFAULT_VACUUM_CLEANER_SUCTION_POWER,
    };

  const { cleaning, working_mode, suction_power } = getEditedState(location, params);
  const isDocking = working_mode === VacuumCleanerWorkingModes.CHARGE_GO;
  // In triggers, `cleaning` is also "on" for a vacuum that returns to its dock.
  const isTriggeredByDocking = isDocking && location === TaskEditLocation.AUTOMATION_EDIT_TRIGGER;
  return {
    vacuumCleanerStart: cleaning === CleaningStatus.ON && !isTriggeredByDocking,
    vacuumCleanerDockStatus: isDocking,
    vacuumCleanerMode: working_mode,
    vacuumCleanerSuctionPower: suction_power,
  };
}
