import { isDeepEqual } from '#/core/isDeepEqual';
import { isRecord } from '#/core/isRecord';
import { nonNullable } from '#/core/lists';
import { ownEntry } from '#/core/ownEntry';
import { readDevice } from '#/devices/deviceReader';
import type { DeviceRef } from '#/devices/deviceRef';
import { readDeviceGroup, readRoom } from '#/devices/placeReaders';
import type { OddValue, RecordReader } from '#/devices/recordReader';
import { readAutomation, readRoutine, readTimer } from '#/devices/schedules/scheduleReaders';
import { type HomeLists, keyOf, type ListName, listNames, type SyncedListName } from './homeLists';
import { givenSettingsSchema, type SettingsPart } from './settingsDocument';

/*
 * Records that this app can't read must not break the others, nor get lost, because a newer version of the app may need
 * them. They are set aside here, hidden from the rest of the app, and put back in their places in everything that is
 * sent to the cloud.
 */

const readers: { [L in ListName]: RecordReader<HomeLists[L][number]> } = {
  rooms: readRoom,
  devices: readDevice,
  deviceGroups: readDeviceGroup,
  routines: readRoutine,
  timers: readTimer,
  automations: readAutomation,
};

export interface Placed {
  index: number;
  entry: unknown;
}

interface KeptAside {
  records: Placed[];
  /** Unreadable values in readable records, by the id of the record. */
  oddValues: Record<string, Record<string, OddValue>>;
  /** Members of rooms and groups whose devices were set aside, by the id of the room or group. */
  members: Record<string, Placed[]>;
}

type Aside = Partial<Record<ListName, KeptAside>>;

/** The account token of the user whose records were set aside. */
let owner = '';
let aside: Aside = {};

/** What was left out of each list when it was read. `keepLeftOut` copies it to `aside` when the store gets the list. */
const leftOut = new WeakMap<readonly object[], KeptAside>();

export function idOf(name: SyncedListName, entry: unknown): string {
  const id = isRecord(entry) ? entry[keyOf(name)] : undefined;
  return typeof id === 'string' || typeof id === 'number' ? String(id) : '';
}

export const placesOf = (list: readonly unknown[], isMeant: (entry: unknown) => boolean): Placed[] =>
  list.flatMap((entry, index) => (nonNullable(entry) && isMeant(entry) ? { index, entry } : []));

/** Devices whose setup isn't finished should never have been uploaded, so they are ignored. */
const isUsable = (name: ListName, record: object): boolean =>
  name !== 'devices' || ('onboardingComplete' in record && record.onboardingComplete === true);

function readList(name: ListName, given: readonly unknown[]): object[] {
  const kept: KeptAside = { records: [], oddValues: {}, members: {} };
  const records = given.flatMap((entry, index) => {
    const found = readers[name](entry);
    if (found && isUsable(name, found.record)) {
      if (Object.keys(found.oddValues).length > 0) kept.oddValues[idOf(name, found.record)] = found.oddValues;
      return found.record;
    }
    if (nonNullable(entry)) kept.records.push({ index, entry });
    return [];
  });
  leftOut.set(records, kept);
  return records;
}

type Place = { id: string; devices: DeviceRef[] };

/** Returns rooms or groups without members that the app can't show. These members are stored for later uploads. */
function hideMembers(
  name: 'rooms' | 'deviceGroups',
  places: Place[],
  given: readonly unknown[],
  hidden: ReadonlySet<string>,
): Place[] {
  const kept = leftOut.get(places)!;
  const visible = places.map((place) => {
    const devices = place.devices.filter(({ localDeviceId }) => !hidden.has(localDeviceId));
    const shown = new Set(devices.map(({ localDeviceId }) => localDeviceId));
    const original = given.find((entry) => idOf(name, entry) === place.id);
    const list = isRecord(original) && Array.isArray(original.devices) ? original.devices : [];
    const lost = placesOf(list, (entry) => !shown.has(idOf('devices', entry)));
    if (lost.length === 0) return place;
    kept.members[place.id] = lost;
    return { ...place, devices };
  });
  leftOut.set(visible, kept);
  return visible;
}

/** Throws if the settings are invalid. */
export function readSettingsPart(accountToken: string, answer: unknown): SettingsPart {
  const given = givenSettingsSchema.parse(answer);
  const lists: Partial<Record<ListName, object[]>> = {};
  for (const name of listNames) if (given[name]) lists[name] = readList(name, given[name]);
  const { devices } = lists;
  const known = owner === accountToken ? aside.devices : undefined;
  const unreadable = (devices ? leftOut.get(devices) : known)?.records ?? [];
  const hidden = new Set(unreadable.map(({ entry }) => idOf('devices', entry)));
  for (const name of ['rooms', 'deviceGroups'] as const)
    if (given[name]) lists[name] = hideMembers(name, lists[name] as Place[], given[name], hidden);
  return {
    ...(lists as Partial<HomeLists>),
    ...(given.configuration && { configuration: given.configuration }),
  };
}

/** Call this when the settings are put into the store, so that every record is either in the store or set aside. */
export function keepLeftOut(accountToken: string, settings: SettingsPart): void {
  if (owner !== accountToken) aside = {};
  owner = accountToken;
  for (const name of listNames) {
    const list = settings[name];
    if (list) aside[name] = leftOut.get(list);
  }
}

/** Puts entries back in their old places, or at the end of a list that has become shorter. */
export function putBack<E>(list: readonly E[], places: readonly Placed[] = []): E[] {
  const complete = [...list];
  for (const { index, entry } of places) complete.splice(index, 0, entry as E);
  return complete;
}

function completeRecord(name: ListName, record: object): object {
  const kept = aside[name];
  const id = idOf(name, record);
  const complete: Record<string, unknown> = { ...record };
  for (const [field, { given, shown }] of Object.entries(ownEntry(kept?.oddValues ?? {}, id) ?? {}))
    if (isDeepEqual(complete[field], shown)) complete[field] = given;
  const members = ownEntry(kept?.members ?? {}, id);
  if (members && Array.isArray(complete.devices)) {
    const present = new Set(complete.devices.map((entry) => idOf('devices', entry)));
    complete.devices = putBack(
      complete.devices,
      members.filter(({ entry }) => !present.has(idOf('devices', entry))),
    );
  }
  return complete;
}

/** Completes the settings with everything that was set aside. Settings must not be sent to the cloud without this. */
export function completeSettings<S extends SettingsPart>(accountToken: string, settings: S): S {
  if (owner !== accountToken) return settings;
  const complete: SettingsPart = { ...settings };
  for (const name of listNames) {
    const list = settings[name];
    const kept = aside[name];
    if (!list || !kept) continue;
    const present = new Set(list.map((record) => idOf(name, record)));
    const missing = kept.records.filter(({ entry }) => !present.has(idOf(name, entry)));
    Object.assign(complete, {
      [name]: putBack(
        list.map((record) => completeRecord(name, record)),
        missing,
      ),
    });
  }
  return complete as S;
}

export const entriesKeptAside = (name: SyncedListName): unknown[] =>
  aside[name as ListName]?.records.map(({ entry }) => entry) ?? [];

export const idsKeptAside = (name: SyncedListName): string[] =>
  entriesKeptAside(name).map((entry) => idOf(name, entry));
