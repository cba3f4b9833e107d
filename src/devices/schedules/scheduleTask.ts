export interface LampTask {
  power: boolean;
  /** Percent; 0 leaves the brightness as it is. */
  brightness: number;
  /** 0 for no scene. */
  sceneId: number;
}

export type VacuumCleanerTask =
  | { dock: true; start?: undefined; beeping?: boolean }
  | { dock?: undefined; start: boolean; mode?: number; suctionPower?: number; beeping?: boolean };

export interface AirPuvraTask {
  power: boolean;
  /** 0 for no scenario. */
  sceneId: number;
  /** `runningMode` counts only while this is true. */
  runningModeActive: boolean;
  runningMode?: number;
  /** Minutes. */
  duration?: number;
  /** Switch off after the run. */
  powerOffOption: boolean;
}

/** What routines and timers do: one task for devices of one type. */
export interface ScheduleTask {
  /** Composed when the task was saved; it does not follow later renames. */
  name: string;
  /** Local device ids, those that the rooms and groups brought in included. */
  devices: string[];
  rooms: string[];
  groups: string[];
  lampTask?: LampTask;
  vacuumCleanerTask?: VacuumCleanerTask;
  airPuvraTask?: AirPuvraTask;
}
