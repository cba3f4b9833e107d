import { cloudTime } from '#/core/cloudTime';
import { ownEntry } from '#/core/ownEntry';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { getHomeTimeZone } from '#/devices/timeZones/getHomeTimeZone';
import { updateExistingDevice } from '#/devices/updateExistingDevice';
import { getUtcOffset } from '#/platform/timeZone';
import { keepsUtc } from '../commandText/convertSchedule';

/** The time zone from which a routine was converted to UTC, and its offset from UTC at that time, in minutes. */
interface RoutineClock {
  timeZone: string;
  utcOffset: number;
}

declare module '#/devices/devicesSlice' {
  interface DeviceRecord {
    /** The time zone and offset of each routine, by routine id. Missing for devices that keep local time. */
    routineClocks?: Record<string, RoutineClock>;
  }
}

/**
 * Returns the home's time zone and offset, for converting a routine to UTC. With them, the routine runs at the same
 * moment as on devices that keep local time.
 */
export function getRoutineClock({ id }: Pick<Routine, 'id'>, device: DeviceRecord): RoutineClock {
  const known = ownEntry(device.routineClocks ?? {}, id)?.timeZone;
  const timeZone = getHomeTimeZone({ rule: device.timezone, known });
  return { timeZone, utcOffset: getUtcOffset(timeZone, cloudTime()) };
}

/** Records the time zone and offset of a routine that a device has accepted. */
export function noteRoutineClock(device: DeviceRecord, routineId: number, clock: RoutineClock): void {
  const { localDeviceId, productId, hardwareRevision } = device;
  if (!keepsUtc(getDeviceTypeId(productId), hardwareRevision)) return;
  const clocks = getDeviceById(localDeviceId)(getState())?.routineClocks;
  const noted = clocks?.[routineId];
  if (noted?.timeZone === clock.timeZone && noted.utcOffset === clock.utcOffset) return;
  const routineClocks = { ...clocks, [routineId]: clock };
  updateExistingDevice({ localDeviceId, routineClocks, debugId: 'noteRoutineClock' });
}

/**
 * Whether a device that keeps UTC runs the routine at the wrong time. Either the clocks have gone forward or back since
 * the device received the routine, or an older app has sent it with the time of another place.
 */
export function isShifted(routine: Routine, device: DeviceRecord): boolean {
  const written = ownEntry(device.routineClocks ?? {}, routine.id);
  return Boolean(written) && written?.utcOffset !== getRoutineClock(routine, device).utcOffset;
}
