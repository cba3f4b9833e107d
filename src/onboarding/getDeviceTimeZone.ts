import { ownEntry } from '#/core/ownEntry';
import { getTimeZone } from '#/platform/timeZone';
import { timezoneMappings } from './timezoneMappings';

/** Zones that were renamed after the table was made. */
const FORMER_NAMES: Record<string, string> = {
  'Europe/Kyiv': 'Europe/Kiev',
  'Pacific/Kanton': 'Pacific/Enderbury',
};

const CENTRAL_EUROPE = 'CET-1CEST,M3.5.0,M10.5.0/3';

/** The phone's time zone as a device is told it. */
export function getDeviceTimeZone(): string {
  const zone = getTimeZone();
  return ownEntry(timezoneMappings, zone) ?? ownEntry(timezoneMappings, FORMER_NAMES[zone]) ?? CENTRAL_EUROPE;
}
