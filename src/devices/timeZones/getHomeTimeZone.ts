import { getState } from '#/core/store/storeAccess';
import { getTimeZone } from '#/platform/timeZone';
import { DEFAULT_TIME_ZONE } from '../defaults';
import { getDeviceList } from '../devicesSlice';

/**
 * Returns the time zone of the home, even while the phone is in another one. This is the phone's zone if any device was
 * set up there. If not, it is the zone in which most devices were.
 */
export function getHomeTimeZone(): string {
  const phoneZone = getTimeZone() || DEFAULT_TIME_ZONE;
  const zones = getDeviceList(getState()).flatMap(({ timeZoneName }) => timeZoneName ?? []);
  const count = (zone: string) => zones.filter((other) => other === zone).length;
  const [mostFrequent = phoneZone] = [...zones].sort((one, other) => count(other) - count(one));
  return zones.includes(phoneZone) ? phoneZone : mostFrequent;
}
