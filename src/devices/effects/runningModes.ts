/** What an air purifier can be told to run in; a command text adds `OFF` and `ON`. */
export enum RunningModes {
  LEVEL_1 = 2,
  LEVEL_2,
  LEVEL_3,
  AUTO_MODE,
  SLEEP_MODE,
  PET_MODE,
}

/** In a command text: switched off, and running as it was last set. */
export const AirPuvraPower = { OFF: 0, ON: 1 } as const;
