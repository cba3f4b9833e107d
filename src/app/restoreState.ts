import { createAction } from '@reduxjs/toolkit';
import { readSettingsSync } from '#/communication/cloud/sync/readTimes';
import { type HomeClock, recallHomeClock } from '#/core/homeTime';
import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { readDevice } from '#/devices/deviceReader';
import { readDeviceGroup, readRoom } from '#/devices/placeReaders';
import { getLocalConfigByProductId } from '#/devices/products/productConfigs/localConfigs';
import { type RecordReader, readAll } from '#/devices/recordReader';
import { readAutomation, readRoutine, readTimer } from '#/devices/schedules/scheduleReaders';

type Slice = Record<string, unknown>;

/** Brings back what the phone has kept, which is nothing at the first start. */
export const stateRestored = createAction<Slice>('stateRestored');

const inMap =
  <R>(read: RecordReader<R>) =>
  (slice: Slice): Slice =>
    mapEntries(slice, (value) => read(value)?.record);

const inList =
  <R>(read: RecordReader<R>) =>
  ({ list, ...slice }: Slice): Slice => ({ ...slice, list: readAll(read, list as unknown[]) });

/** The slices whose records a screen, or a device, could stumble over. What is lost here, the cloud brings back. */
const readRecords: Record<string, (slice: Slice) => Slice> = {
  devices: inMap(readDevice),
  rooms: inList(readRoom),
  deviceGroups: inList(readDeviceGroup),
  routines: inMap(readRoutine),
  timers: inMap(readTimer),
  automations: inMap(readAutomation),
  settingsSync: readSettingsSync,
  homeClock: (slice) => ({ ...recallHomeClock(slice as unknown as HomeClock) }),
};

const kindOf = (value: unknown): string => (Array.isArray(value) ? 'list' : typeof value);

const isOfKind = (value: unknown, initial: unknown): boolean =>
  initial === undefined || initial === null || (value !== null && kindOf(value) === kindOf(initial));

/**
 * Lays a stored slice over the new one, field by field, so that a field added since keeps its initial
 * value, and so does one that was stored as something else. Of another kind as a whole, it starts afresh.
 */
export function restoreSlice(name: string, stored: unknown, initial: Slice): Slice {
  if (!isRecord(stored)) return initial;
  const known = Object.entries(stored).filter(([field, value]) => isOfKind(value, initial[field]));
  const slice = { ...initial, ...Object.fromEntries(known) };
  return Object.hasOwn(readRecords, name) ? readRecords[name]!(slice) : slice;
}

/**
 * For a start after some that have failed, or with a cloud that is elsewhere now: products work as this app knows them
 * until the cloud has told more, and the app has the looks that came with it.
 */
export function withoutWhatIsToldAgain({ history, client, deviceConfig, app, ...rest }: Slice): Slice {
  const productIds = isRecord(deviceConfig) ? Object.keys(deviceConfig) : [];
  const known = productIds.flatMap((productId) => getLocalConfigByProductId(productId) ?? []);
  const { config: _, termsOfUse, privacyPolicy, ...settings } = isRecord(app) ? app : {};
  return {
    ...rest,
    app: settings,
    deviceConfig: Object.fromEntries(known.map((config) => [config.productId, config])),
  };
}
