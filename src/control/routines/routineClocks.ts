import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { updateKnownDevice } from '#/devices/updateKnownDevice';
import { getTimeZone } from '#/platform/timeZone';
import { keepsUtc } from '../commandText/convertSchedule';
import { getUtcOffset } from '../commandText/scheduleLine';

/** A phone's clock: its time zone and the minutes by which it is ahead of UTC. */
export interface PhoneClock {
  timeZone: string;
  utcOffset: number;
}

declare module '#/devices/devicesSlice' {
  interface DeviceRecord {
    /** By routine: the clock it was written by. Only of a device that keeps UTC. */
    routineClocks?: Record<string, PhoneClock>;
  }
}

export const readPhoneClock = (): PhoneClock => ({ timeZone: getTimeZone(), utcOffset: getUtcOffset() });

/** Remembers the clock of a routine that a device has taken. */
export function noteRoutineClock(device: DeviceRecord, routineId: number, clock: PhoneClock): void {
  const { localDeviceId, productId, hardwareRevision } = device;
  if (!keepsUtc(getDeviceTypeId(productId), hardwareRevision)) return;
  const clocks = getDeviceById(localDeviceId)(getState())?.routineClocks;
  const noted = clocks?.[routineId];
  if (noted?.timeZone === clock.timeZone && noted.utcOffset === clock.utcOffset) return;
  const routineClocks = { ...clocks, [routineId]: clock };
  updateKnownDevice({ localDeviceId, routineClocks, debugId: 'noteRoutineClock' });
}

/**
 * The routines that run an hour off since the clocks were changed: the device keeps UTC and does not
 * know of it. Those written in another time zone stay: a journey must not rewrite the home.
 */
export function findShiftedRoutines(
  { routineClocks }: DeviceRecord,
  { timeZone, utcOffset }: PhoneClock,
): number[] {
  if (!routineClocks) return [];
  return Object.entries(routineClocks)
    .filter(([, clock]) => clock.timeZone === timeZone && clock.utcOffset !== utcOffset)
    .map(([routineId]) => Number(routineId));
}
