import { getState } from '#/core/store/storeAccess';
import { getTimeZone } from '#/platform/timeZone';
import { DEFAULT_TIME_ZONE } from '../defaults';
import { getDeviceList } from '../devicesSlice';
import { getDeviceTimeZone } from './getDeviceTimeZone';
import { timezoneMappings } from './timezoneMappings';

/** What the devices of the home were told, the most frequent one first. */
function findRules(): string[] {
  const counts = new Map<string, number>();
  for (const { timezone } of getDeviceList(getState()))
    if (timezone) counts.set(timezone, (counts.get(timezone) ?? 0) + 1);
  return [...counts.keys()].sort((one, other) => counts.get(other)! - counts.get(one)!);
}

interface Hints {
  /** What the device in question was told; the whole home's otherwise. */
  rule?: string;
  /** A zone that was taken for the home's before. */
  known?: string;
}

/**
 * The time zone of the home, wherever the phone is. A phone that would tell a device the same as the home's
 * were told is at home. Elsewhere, any zone will do that has their rule.
 */
export function getHomeTimeZone({ rule, known }: Hints = {}): string {
  const here = getTimeZone() || DEFAULT_TIME_ZONE;
  const rules = rule ? [rule] : findRules();
  if (rules.length === 0 || rules.includes(getDeviceTimeZone(here))) return here;
  const isHome = (zone: string) => getDeviceTimeZone(zone) === rules[0];
  return (
    [known, DEFAULT_TIME_ZONE, ...Object.keys(timezoneMappings)].find((zone) => zone && isHome(zone)) ?? here
  );
}
