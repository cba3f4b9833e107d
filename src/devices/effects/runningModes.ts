/** The running modes of an air purifier. Scripts can also contain the values of `AirPuvraPower`. */
export enum RunningModes {
  LEVEL_1 = 2,
  LEVEL_2,
  LEVEL_3,
  AUTO_MODE,
  SLEEP_MODE,
  PET_MODE,
}

/** The values for switching a purifier off or on in a script. It starts in the mode that was set last. */
export const AirPuvraPower = { OFF: 0, ON: 1 } as const;
