import { homeTime } from '#/core/homeTime';
import { ownEntry } from '#/core/ownEntry';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { getHomeTimeZone } from '#/devices/timeZones/getHomeTimeZone';
import { updateKnownDevice } from '#/devices/updateKnownDevice';
import { getUtcOffset } from '#/platform/timeZone';
import { keepsUtc } from '../commandText/convertSchedule';

/** The time zone of a device's home, and the minutes by which it was ahead of UTC when the device got a routine. */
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

/** The clock by which a device that keeps UTC runs a routine: that of its home, as devices that keep local time do. */
export function getRoutineClock({ id }: Pick<Routine, 'id'>, device: DeviceRecord): RoutineClock {
  const known = ownEntry(device.routineClocks ?? {}, id)?.timeZone;
  const timeZone = getHomeTimeZone({ rule: device.timezone, known });
  return { timeZone, utcOffset: getUtcOffset(timeZone, homeTime()) };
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

/**
 * Whether the routine runs at another time than at home: the device keeps UTC, and does not know that the clocks were
 * changed, or an older app has written it by the clock of another place.
 */
export function isShifted(routine: Routine, device: DeviceRecord): boolean {
  const written = ownEntry(device.routineClocks ?? {}, routine.id);
  return Boolean(written) && written?.utcOffset !== getRoutineClock(routine, device).utcOffset;
}
