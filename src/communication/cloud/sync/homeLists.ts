import type { StoreState } from '#/core/store/storeAccess';
import { getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { getDeviceList } from '#/devices/devicesSlice';
import { getRooms } from '#/devices/roomsSlice';
import { getAutomations } from '#/devices/schedules/automationsSlice';
import { getRoutines } from '#/devices/schedules/routinesSlice';
import { getTimers } from '#/devices/schedules/timersSlice';
import type { SettingsDocument } from '../api/settingsDocument';

/** The lists of the settings document. */
export type HomeLists = Required<Omit<SettingsDocument, 'configuration'>>;
export type ListName = keyof HomeLists;

interface ListRules {
  select(state: StoreState): readonly object[];
  key: string;
  /** Two phones may change different fields of one record; other records only make sense whole. */
  isMergedByField?: boolean;
}

export const homeLists: Record<ListName, ListRules> = {
  rooms: { select: getRooms, key: 'id', isMergedByField: true },
  devices: { select: getDeviceList, key: 'localDeviceId', isMergedByField: true },
  deviceGroups: { select: getDeviceGroups, key: 'id' },
  routines: { select: getRoutines, key: 'id' },
  timers: { select: getTimers, key: 'id' },
  automations: { select: getAutomations, key: 'id' },
};

export const listNames = Object.keys(homeLists) as ListName[];

/** The field that tells the records of a list apart. */
export const keyOf = (name: ListName): string => homeLists[name].key;

export const byId = <R extends object>(name: ListName, records: readonly R[]): Map<string, R> =>
  new Map(records.map((record) => [String(record[keyOf(name) as keyof R]), record]));
