import { ConnectionType } from '#/communication/connections/connection';
import { findLink } from '#/communication/connections/findLink';
import { ownEntry } from '#/core/ownEntry';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { updateKnownDevice } from '#/devices/updateKnownDevice';
import { getTimeZone, getUtcOffset } from '#/platform/timeZone';
import { keepsUtc } from '../commandText/convertSchedule';

/** A routine's time zone, and the minutes by which it was ahead of UTC when a device got the routine. */
interface RoutineClock {
  timeZone: string;
  utcOffset: number;
}

declare module '#/devices/devicesSlice' {
  interface DeviceRecord {
    /** By routine: the clock it was written by. Only of a device that keeps UTC. */
    routineClocks?: Record<string, RoutineClock>;
  }
}

/**
 * The clock of the place where the routine was made: a journey must not move it. Of one that does not
 * name its place, a phone at home does, and from elsewhere the clock stays by which the device got it.
 */
export function getRoutineClock({ id, timeZone }: Routine, device: DeviceRecord): RoutineClock {
  const isAtHome = findLink(device.localDeviceId)?.type === ConnectionType.local;
  const noted = isAtHome ? undefined : ownEntry(device.routineClocks ?? {}, id);
  const zone = timeZone ?? noted?.timeZone ?? getTimeZone();
  return { timeZone: zone, utcOffset: getUtcOffset(zone) };
}

/** Remembers the clock of a routine that a device has taken. */
export function noteRoutineClock(device: DeviceRecord, routineId: number, clock: RoutineClock): void {
  const { localDeviceId, productId, hardwareRevision } = device;
  if (!keepsUtc(getDeviceTypeId(productId), hardwareRevision)) return;
  const clocks = getDeviceById(localDeviceId)(getState())?.routineClocks;
  const noted = clocks?.[routineId];
  if (noted?.timeZone === clock.timeZone && noted.utcOffset === clock.utcOffset) return;
  const routineClocks = { ...clocks, [routineId]: clock };
  updateKnownDevice({ localDeviceId, routineClocks, debugId: 'noteRoutineClock' });
}

/** Whether the routine runs an hour off since the clocks were changed: the device keeps UTC and does not know of it. */
export function isShifted(routine: Routine, device: DeviceRecord): boolean {
  const written = ownEntry(device.routineClocks ?? {}, routine.id);
  return Boolean(written) && written?.utcOffset !== getRoutineClock(routine, device).utcOffset;
}
