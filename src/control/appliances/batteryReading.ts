/*
 * Turns what vacuums report into the level, text and icon of a battery display. A single vacuum
 * and a group each work out a level to show, the level that sets the time, and whether anything is
 * charging; read then builds the result from these. Nothing is stored between calls.
 */
import { ConnectionStatus, isAway } from '#/communication/connections/connection';
import type { DeviceState } from '#/communication/messages/deviceState';
import { clamp } from '#/core/numbers';
import {
  BatteryVariants,
  chargingStates,
  FULL_CHARGE_TIME,
  VacuumCleanerWorkingStatus,
} from '#/devices/vacuum';

export interface BatteryReading {
  /** In percent. */
  level: number;
  text: string;
  variant: BatteryVariants;
}

/** The battery level that is assumed until a vacuum has reported one, in percent. */
const UNKNOWN_LEVEL = 10;

/**
 * Accepts numbers and texts. A missing level becomes the text "undefined" or "null", which parses
 * to NaN and so gives the assumed level.
 */
const getLevel = ({ battery }: DeviceState) => {
  const level = Number.parseFloat(String(battery));
  return Number.isFinite(level) ? level : UNKNOWN_LEVEL;
};

const isCharging = ({ workingstatus }: DeviceState) => chargingStates.includes(workingstatus as number);

/**
 * The order sets the priority: a lost connection hides charging, and charging hides "connecting".
 */
function getVariant(status: ConnectionStatus | undefined, charging: boolean): BatteryVariants {
  if (isAway(status)) return BatteryVariants.ERROR;
  if (charging) return BatteryVariants.CHARGING;
  return status === ConnectionStatus.connecting ? BatteryVariants.CONNECTING : BatteryVariants.INFO;
}

/** Returns the remaining charging time as text. By design, the text is empty for whole hours. */
function getTimeLeft(level: number): string {
  // In minutes, rounded down. With 300 for a full charge, 79 % leaves 63, so 1 h 3 min.
  const left = Math.floor((FULL_CHARGE_TIME * (100 - level)) / 100);
  const [hours, minutes] = [Math.floor(left / 60), left % 60];
  if (hours === 0) return ` - ca. ${minutes || 1} min.`;
  return minutes === 0 ? '' : ` - ca. ${hours} h ${minutes} min.`;
}

interface View {
  connectionStatus: ConnectionStatus | undefined;
  isApproximatelyTimeVisible: boolean;
}

/**
 * level is what is shown, while emptiest only sets the time. 99.7 is shown as 99 % and still gets
 * a time, because only exactly 100 suppresses it.
 */
const read = (
  level: number,
  emptiest: number,
  charging: boolean,
  { connectionStatus, isApproximatelyTimeVisible }: View,
): BatteryReading => ({
  level,
  text: `${Math.floor(level)} %${
    charging && isApproximatelyTimeVisible && level !== 100 ? getTimeLeft(emptiest) : ''
  }`,
  variant: getVariant(connectionStatus, charging),
});

export function readBattery(state: DeviceState, view: View): BatteryReading {
  // A completed charge counts as 100 even if the vacuum reports 90.
  const isFull = state.workingstatus === VacuumCleanerWorkingStatus.CHARGING_COMP;
  const level = isFull ? 100 : clamp(getLevel(state), 0, 100);
  return read(level, level, isCharging(state), view);
}

/** Returns the mean battery level of a group, and the remaining charging time of its emptiest battery. */
export function readGroupBattery(states: readonly DeviceState[], view: View): BatteryReading {
  // Without members, the mean would be 0 / 0, which is NaN. An empty state gives the assumed level
  // instead.
  if (states.length === 0) return readBattery({}, view);
  const levels = states.map(getLevel);
  const mean = levels.reduce((sum, level) => sum + level, 0) / levels.length;
  return read(clamp(mean, 0, 100), Math.min(...levels), states.some(isCharging), view);
}
