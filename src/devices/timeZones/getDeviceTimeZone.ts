import { ownEntry } from '#/core/ownEntry';
import { getTimeZone } from '#/platform/timeZone';
import { timezoneMappings } from './timezoneMappings';

const CENTRAL_EUROPE = 'CET-1CEST,M3.5.0,M10.5.0/3';

/** Returns the POSIX rule for a time zone, by default the phone's. Unknown zones get the rule of Central Europe. */
export const getDeviceTimeZone = (zone = getTimeZone()): string =>
  ownEntry(timezoneMappings, zone) ?? CENTRAL_EUROPE;
