import { ownEntry } from '#/core/ownEntry';
import { getTimeZone } from '#/platform/timeZone';
import { timezoneMappings } from './timezoneMappings';

const CENTRAL_EUROPE = 'CET-1CEST,M3.5.0,M10.5.0/3';

/** A time zone, the phone's unless told otherwise, as a device there is told it. */
export const getDeviceTimeZone = (zone = getTimeZone()): string =>
  ownEntry(timezoneMappings, zone) ?? CENTRAL_EUROPE;
