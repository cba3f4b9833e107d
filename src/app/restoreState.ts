import { createAction } from '@reduxjs/toolkit';
import { readSettingsSync } from '#/communication/cloud/sync/readTimes';
import { type HomeClock, restoreHomeClock } from '#/core/cloudTime';
import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { readDevice } from '#/devices/deviceReader';
import { readDeviceGroup, readRoom } from '#/devices/placeReaders';
import { getLocalConfigByProductId } from '#/devices/products/productConfigs/localConfigs';
import { type RecordReader, readAll } from '#/devices/recordReader';
import { readAutomation, readRoutine, readTimer } from '#/devices/schedules/scheduleReaders';

type Slice = Record<string, unknown>;

/** Restores the stored state. The payload is empty at the first start. */
export const stateRestored = createAction<Slice>('stateRestored');

const inMap =
  <R>(read: RecordReader<R>) =>
  (slice: Slice): Slice =>
    mapEntries(slice, (value) => read(value)?.record);

const inList =
  <R>(read: RecordReader<R>) =>
  ({ list, ...slice }: Slice): Slice => ({ ...slice, list: readAll(read, list as unknown[]) });

/**
 * Functions that validate stored slices in which a malformed record could break a screen or a device. Records that are
 * dropped here come back from the cloud.
 */
const sliceReaders: Record<string, (slice: Slice) => Slice> = {
  devices: inMap(readDevice),
  rooms: inList(readRoom),
  deviceGroups: inList(readDeviceGroup),
  routines: inMap(readRoutine),
  timers: inMap(readTimer),
  automations: inMap(readAutomation),
  settingsSync: readSettingsSync,
  homeClock: (slice) => ({ ...restoreHomeClock(slice as unknown as HomeClock) }),
};

const typeOf = (value: unknown): string => (Array.isArray(value) ? 'list' : typeof value);

const hasTypeOf = (value: unknown, initial: unknown): boolean =>
  initial === undefined || initial === null || (value !== null && typeOf(value) === typeOf(initial));

/**
 * Merges a stored slice into its initial state, field by field. Fields that are missing in the stored slice, or have
 * another type there, keep their initial value. If the stored slice isn't an object, the initial state is returned.
 */
export function restoreSlice(name: string, stored: unknown, initial: Slice): Slice {
  if (!isRecord(stored)) return initial;
  const known = Object.entries(stored).filter(([field, value]) => hasTypeOf(value, initial[field]));
  const slice = { ...initial, ...Object.fromEntries(known) };
  return Object.hasOwn(sliceReaders, name) ? sliceReaders[name]!(slice) : slice;
}

/**
 * Removes data that the devices and the cloud will send again. Used after repeated crashes, and if the cloud's address
 * has changed. Until new data arrives, the app uses its built-in product configurations and themes.
 */
export function withoutCachedData({ history, client, deviceConfig, app, ...rest }: Slice): Slice {
  const productIds = isRecord(deviceConfig) ? Object.keys(deviceConfig) : [];
  const known = productIds.flatMap((productId) => getLocalConfigByProductId(productId) ?? []);
  const { config: _, termsOfUse, privacyPolicy, ...settings } = isRecord(app) ? app : {};
  return {
    ...rest,
    app: settings,
    deviceConfig: Object.fromEntries(known.map((config) => [config.productId, config])),
  };
}
