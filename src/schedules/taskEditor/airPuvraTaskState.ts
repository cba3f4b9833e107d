import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import { fieldsOf } from './fieldActions';
import { getEditedState, TaskEditLocation, type TaskEditParams } from './taskEdit';

/** What an air purifier is to do, while it is being edited. */
export interface AirPuvraTaskState {
  power: boolean;
  sceneId?: number;
  /** Whether `runningMode` counts. */
  runningModeActive: boolean;
  runningMode?: number;
  /** Minutes. */
  duration?: number;
  /** Switch off after the run. */
  powerOffOption: boolean;
}

export const AirPuvraTaskActionVariants = {
  SET_POWER_STATE: 'setPowerState',
  SET_SCENE_ID: 'setSceneId',
  SET_RUNNING_MODE: 'setRunningMode',
  SET_RUNNING_MODE_ACTIVE: 'setRunningModeActive',
  SET_DURATION: 'setDuration',
  SET_POWER_OFF_OPTION: 'setPowerOffOption',
} as const;

const { reducer, actionOf } = fieldsOf<AirPuvraTaskState>()({
  setPowerState: 'power',
  setSceneId: 'sceneId',
  setRunningMode: 'runningMode',
  setRunningModeActive: 'runningModeActive',
  setDuration: 'duration',
  setPowerOffOption: 'powerOffOption',
});

export const airPuvraReducer = reducer;

export const airPuvraActions = {
  setPower: actionOf(AirPuvraTaskActionVariants.SET_POWER_STATE),
  setSceneId: actionOf(AirPuvraTaskActionVariants.SET_SCENE_ID),
  setRunningMode: actionOf(AirPuvraTaskActionVariants.SET_RUNNING_MODE),
  setRunningModeActive: actionOf(AirPuvraTaskActionVariants.SET_RUNNING_MODE_ACTIVE),
  setDuration: actionOf(AirPuvraTaskActionVariants.SET_DURATION),
  setPowerOffOption: actionOf(AirPuvraTaskActionVariants.SET_POWER_OFF_OPTION),
};

/** For a run of no time at all a routine or timer tells the purifier nothing. */
export const lacksDuration = ({ power, sceneId, duration }: AirPuvraTaskState): boolean =>
  power && !sceneId && !duration;

const DEFAULT_MINUTES = 10;

const untouched: AirPuvraTaskState = { power: true, runningModeActive: false, powerOffOption: false };

export function generateAirPuvraInitialState(
  location: TaskEditLocation,
  params: TaskEditParams,
): AirPuvraTaskState {
  switch (location) {
    case TaskEditLocation.EDIT_TASK: {
      const task = params.task?.airPuvraTask;
      return {
        ...untouched,
        ...task,
        sceneId: task?.sceneId || undefined,
        runningMode: task?.runningMode || undefined,
        duration: task?.duration || DEFAULT_MINUTES,
      };
    }
    case TaskEditLocation.AUTOMATION_EDIT_ACTION:
    case TaskEditLocation.AUTOMATION_EDIT_TRIGGER: {
      const state = getEditedState(location, params);
      const runningMode = getRunningMode(state);
      return {
        ...untouched,
        power: !state.status || state.status === DevicePowerStatus.ON,
        sceneId: state.sceneId || undefined,
        runningModeActive: runningMode !== undefined,
        runningMode,
      };
    }
    case TaskEditLocation.SIRI:
      return untouched;
    default:
      return { ...untouched, duration: DEFAULT_MINUTES };
  }
}

/** A fan level counts only without a run mode. */
function getRunningMode({ run_mode, p_level }: DeviceServiceState): number | undefined {
  if (run_mode) return run_mode + 4;
  return p_level ? p_level + 1 : undefined;
}
