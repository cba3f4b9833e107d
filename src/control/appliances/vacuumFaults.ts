import { ownEntry } from '#/core/ownEntry';

/** The names of the faults' texts in "vacuum:error". */
export const VacuumErrorCodes: Record<string, string> = {
  FAULT_CLIFF: 'cliff',
  FAULT_BUMPER: 'bumper',
  FAULT_WHEEL: 'wheel',
  FAULT_BRUSH: 'brush',
  FAULT_FAN: 'fan',
  FAULT_ROLLERBRUSH: 'roller_brush',
  FAULT_LOWPOWER: 'low_power',
  FAULT_GYROERR: 'gyro_error',
  FAULT_NODUSTBIN: 'no_dust_bin',
  FAULT_GIVEUP: 'give_up',
  FAULT_NONE: 'none',
};

/** The names of the warnings' texts in "vacuum:warning". */
export const VacuumWarningCodes: Record<string, string> = { DUST_TANK: 'dust_tank' };

const UNKNOWN = 'unknown';

export const getFaultCode = (name: string): string => ownEntry(VacuumErrorCodes, name) ?? UNKNOWN;
export const getWarningCode = (name: string): string => ownEntry(VacuumWarningCodes, name) ?? UNKNOWN;

/** Returns the code of a vacuum's first reported fault, or undefined if there is none. */
export function getShownFault(errors: unknown): string | undefined {
  if (!Array.isArray(errors) || errors.length === 0) return undefined;
  const code = getFaultCode(String(errors[0]));
  return code === 'none' ? undefined : code;
}
