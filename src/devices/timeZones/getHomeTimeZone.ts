import { getState } from '#/core/store/storeAccess';
import { getTimeZone } from '#/platform/timeZone';
import { DEFAULT_TIME_ZONE } from '../defaults';
import { getDeviceList } from '../devicesSlice';
import { getDeviceTimeZone } from './getDeviceTimeZone';
import { timezoneMappings } from './timezoneMappings';

/** Returns the time zone rules of the home's devices, the most frequent one first. */
function findRules(): string[] {
  const counts = new Map<string, number>();
  for (const { timezone } of getDeviceList(getState()))
    if (timezone) counts.set(timezone, (counts.get(timezone) ?? 0) + 1);
  return [...counts.keys()].sort((one, other) => counts.get(other)! - counts.get(one)!);
}

interface Hints {
  /** The time zone rule of a single device. By default, the rules of all devices in the home are used. */
  rule?: string;
  /** The time zone that was used before. Preferred if it has the same rule as most devices. */
  known?: string;
}

/**
 * Returns the time zone of the home, even while the phone is in another one. This is the phone's zone if any device has
 * its rule. If not, it is a zone with the rule that most devices have.
 */
export function getHomeTimeZone({ rule, known }: Hints = {}): string {
  const phoneZone = getTimeZone() || DEFAULT_TIME_ZONE;
  const rules = rule ? [rule] : findRules();
  if (rules.length === 0 || rules.includes(getDeviceTimeZone(phoneZone))) return phoneZone;
  const isHome = (zone: string) => getDeviceTimeZone(zone) === rules[0];
  return (
    [known, DEFAULT_TIME_ZONE, ...Object.keys(timezoneMappings)].find((zone) => zone && isHome(zone)) ??
    phoneZone
  );
}
