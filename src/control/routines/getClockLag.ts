import { cloudTime } from '#/core/cloudTime';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import { getHomeTimeZone } from '#/devices/timeZones/getHomeTimeZone';
import { getRuleOffset } from '#/devices/timeZones/getRuleOffset';
import { getUtcOffset } from '#/platform/timeZone';
import { keepsUtc } from '../commandText/convertSchedule';

/**
 * Returns how many minutes a device's clock is behind the home's time. Some clocks show UTC. The others follow the rule
 * that the device got at its setup, which has only whole hours and may be outdated.
 */
export function getClockLag({ productId, hardwareRevision, timezone, timeZoneName }: DeviceRecord): number {
  const time = cloudTime();
  const byRule = timezone === undefined ? undefined : getRuleOffset(timezone, time);
  // If another app has set up the device, its record may only have the rule, which then counts as right.
  const ofHome = timeZoneName
    ? getUtcOffset(timeZoneName, time)
    : (byRule ?? getUtcOffset(getHomeTimeZone(), time));
  const ofDevice = keepsUtc(getDeviceTypeId(productId), hardwareRevision) ? 0 : (byRule ?? ofHome);
  return ofHome - ofDevice;
}
