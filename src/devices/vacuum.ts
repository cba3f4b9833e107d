/** An enumeration of numbers that also leads back from a number to its name. */
type NumberEnum<T extends Record<string, number>> = Readonly<T> & {
  readonly [value: number]: (keyof T & string) | undefined;
};

function numberEnum<const T extends Record<string, number>>(values: T): NumberEnum<T> {
  const names = Object.entries(values).map(([name, value]) => [value, name]);
  // Without a prototype, a reported "constructor" has no name either.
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

/** The working modes that schedules have words for. */
export const CleaningModes = numberEnum({
  SMART: 3,
  WALL_FOLLOW: 4,
  RANDOM: 2,
  SPIRAL: 6,
  PARTIAL_BOW: 7,
});

/** Values of the state "suction"; the numbers do not follow the strength. */
export const SuctionPowerLevels = numberEnum({ STRONG: 1, SMALL: 2, NORMAL: 3, MAX: 4 });

export const VacuumCleanerDirectionInfo = numberEnum({
  FORWARD: 1,
  BACK: 2,
  TURN_LEFT: 3,
  TURN_RIGHT: 4,
  STOP: 5,
});

/** What the vacuum reports under "workingstatus"; never written. */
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
  /** Fully charged: the battery is shown as 100 %. */
  CHARGING_COMP: 13,
  ERROR: 14,
});

/** The working statuses that count as charging; a full battery does not. */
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
 * The wearing parts, in display order. Under `key` the vacuum reports the remaining life in
 * percent, under `treshKey` (its own spelling) the service life in minutes.
 */
export const maintenanceKeys = [
  { key: 'filter', treshKey: 'filter_tresh' },
  { key: 'rollingbrush', treshKey: 'rollingbrush_tresh' },
  { key: 'sidebrush', treshKey: 'sidebrush_tresh' },
] as const;

/** Minutes that a charge from empty to full takes. */
export const FULL_CHARGE_TIME = 300;
