import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import { fieldsOf } from './fieldActions';
import { getEditedState, TaskEditLocation, type TaskEditParams } from './taskEdit';

/** The values of an editor's fields for air purifiers. */
export interface AirPuvraTaskState {
  power: boolean;
  sceneId?: number;
  /** Whether `runningMode` is used. */
  runningModeActive: boolean;
  runningMode?: number;
  /** In minutes. */
  duration?: number;
  /** Whether the purifier switches off after the run. */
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

/** Whether the purifier should run, but without a duration or scenario. Such a task wouldn't start the purifier. */
export const lacksDuration = ({ power, sceneId, duration }: AirPuvraTaskState): boolean =>
  power && !sceneId && !duration;

const DEFAULT_MINUTES = 10;

const defaultState: AirPuvraTaskState = { power: true, runningModeActive: false, powerOffOption: false };

export function generateAirPuvraInitialState(
  location: TaskEditLocation,
  params: TaskEditParams,
): AirPuvraTaskState {
  switch (location) {
    case TaskEditLocation.EDIT_TASK: {
      const task = params.task?.airPuvraTask;
      return {
        ...defaultState,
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
        ...defaultState,
        power: !state.status || state.status === DevicePowerStatus.ON,
        sceneId: state.sceneId || undefined,
        runningModeActive: runningMode !== undefined,
        runningMode,
      };
    }
    case TaskEditLocation.SIRI:
      return defaultState;
    default:
      return { ...defaultState, duration: DEFAULT_MINUTES };
  }
}

/** Returns the mode as a value of `RunningModes`. The fan level (`p_level`) only counts if no `run_mode` is active. */
function getRunningMode({ run_mode, p_level }: DeviceServiceState): number | undefined {
  if (run_mode) return run_mode + 4;
  return p_level ? p_level + 1 : undefined;
}
