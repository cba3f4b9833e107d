export interface LampTask {
  power: boolean;
  /** In percent. 0 leaves the brightness unchanged. */
  brightness: number;
  /** 0 means no scene. */
  sceneId: number;
}

export type VacuumCleanerTask =
  | { dock: true; start?: undefined; beeping?: boolean }
  | { dock?: undefined; start: boolean; mode?: number; suctionPower?: number; beeping?: boolean };

export interface AirPuvraTask {
  power: boolean;
  /** 0 means no scenario. */
  sceneId: number;
  /** Whether `runningMode` applies. */
  runningModeActive: boolean;
  runningMode?: number;
  /** In minutes. */
  duration?: number;
  /** Whether the purifier switches off at the end of the task. */
  powerOffOption: boolean;
}

/** What a routine or timer does: one task for devices of the same type. */
export interface ScheduleTask {
  /** Composed of the names of the devices, rooms and groups. Doesn't change if one of them is renamed later. */
  name: string;
  /** Local device ids, including those of the devices in `rooms` and `groups`. */
  devices: string[];
  rooms: string[];
  groups: string[];
  lampTask?: LampTask;
  vacuumCleanerTask?: VacuumCleanerTask;
  airPuvraTask?: AirPuvraTask;
}
