/** An enum of numbers that also maps each number back to its name. */
type NumberEnum<T extends Record<string, number>> = Readonly<T> & {
  readonly [value: number]: (keyof T & string) | undefined;
};

function numberEnum<const T extends Record<string, number>>(values: T): NumberEnum<T> {
  const names = Object.entries(values).map(([name, value]) => [value, name]);
  // The object has no prototype, so that looking up a reported value such as "constructor" returns undefined.
  return Object.freeze(Object.assign(Object.create(null), values, Object.fromEntries(names)));
}

/** Values of the state "workingmode". */
export const VacuumCleanerWorkingModes = numberEnum({
  STANDBY: 1,
  RANDOM: 2,
  SMART: 3,
  WALL_FOLLOW: 4,
  MOP: 5,
  SPIRAL: 6,
  PARTIAL_BOW: 7,
  SROOM: 8,
  /** Sends the vacuum back to its dock. */
  CHARGE_GO: 9,
});

/** The working modes that schedules show by name. */
export const CleaningModes = numberEnum({
  SMART: 3,
  WALL_FOLLOW: 4,
  RANDOM: 2,
  SPIRAL: 6,
  PARTIAL_BOW: 7,
});

/** Values of the state "suction". The numbers don't follow the strength. */
export const SuctionPowerLevels = numberEnum({ STRONG: 1, SMALL: 2, NORMAL: 3, MAX: 4 });

export const VacuumCleanerDirectionInfo = numberEnum({
  FORWARD: 1,
  BACK: 2,
  TURN_LEFT: 3,
  TURN_RIGHT: 4,
  STOP: 5,
});

/** Values of "workingstatus", which the vacuum reports. The app never sets it. */
export const VacuumCleanerWorkingStatus = numberEnum({
  SLEEP: 1,
  STANDBY: 2,
  CLEANING: 3,
  CLEANING_AUTO: 4,
  CLEANING_RANDOM: 5,
  CLEANING_SROOM: 6,
  CLEANING_EDGE: 7,
  CLEANING_SPOT: 8,
  CLEANING_COMP: 9,
  DOCKING: 10,
  CHARGING: 11,
  CHARGING_DC: 12,
  /** Fully charged. The battery is shown as 100 %. */
  CHARGING_COMP: 13,
  ERROR: 14,
});

/** The working statuses that count as charging. A full battery doesn't count. */
export const chargingStates: readonly number[] = [
  VacuumCleanerWorkingStatus.CHARGING,
  VacuumCleanerWorkingStatus.CHARGING_DC,
];

export const CleaningStatus = { ON: 'on', OFF: 'off' } as const;
export type CleaningStatus = (typeof CleaningStatus)[keyof typeof CleaningStatus];

export const BeepingStatus = { ON: 'on', OFF: 'off' } as const;
export type BeepingStatus = (typeof BeepingStatus)[keyof typeof BeepingStatus];

export const WaterTankStatus = { IN: 'in', OUT: 'out' } as const;
export type WaterTankStatus = (typeof WaterTankStatus)[keyof typeof WaterTankStatus];

/** How the battery indicator is drawn. */
export const BatteryVariants = {
  ERROR: 'error',
  CONNECTING: 'connecting',
  INFO: 'info',
  CHARGING: 'charging',
} as const;
export type BatteryVariants = (typeof BatteryVariants)[keyof typeof BatteryVariants];

/**
 * The parts that wear out, in the order in which they are shown. The vacuum reports their remaining life in percent
 * under `key`, and their service life in minutes under `treshKey` (the vacuum's own spelling).
 */
export const maintenanceKeys = [
  { key: 'filter', treshKey: 'filter_tresh' },
  { key: 'rollingbrush', treshKey: 'rollingbrush_tresh' },
  { key: 'sidebrush', treshKey: 'sidebrush_tresh' },
] as const;

/** In minutes. */
export const FULL_CHARGE_TIME = 300;
