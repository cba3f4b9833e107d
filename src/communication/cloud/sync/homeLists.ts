import type { PartRules } from '#/core/recordParts';
import type { StoreState } from '#/core/store/storeAccess';
import { getDeviceGroups } from '#/devices/deviceGroupsSlice';
import { getDeviceList } from '#/devices/devicesSlice';
import { getAllEffects } from '#/devices/effects/effectsSlice';
import { getRooms } from '#/devices/roomsSlice';
import { getAutomations } from '#/devices/schedules/automationsSlice';
import { getRoutines } from '#/devices/schedules/routinesSlice';
import { getTimers } from '#/devices/schedules/timersSlice';
import { configurationOf } from './configurationOf';
import type { SettingsDocument } from './settingsDocument';

/** The lists of the settings document. */
export type HomeLists = Required<Omit<SettingsDocument, 'configuration'>>;
export type ListName = keyof HomeLists;

export interface ListRules extends PartRules {
  select(state: StoreState): readonly object[];
  key: string;
  /** The fields that users choose, if not all: the others are reported, and of two reports the later one is right. */
  chosen?: readonly string[];
  /** The fields that are reported, where that is shorter to say. */
  reported?: readonly string[];
  /** By these fields a record is told apart from another one that has got its id. */
  identity?: readonly string[];
  /** The ids are small numbers, by which devices know the records: two phones may give the same one away. */
  isNumbered?: boolean;
}

export const homeLists: Record<ListName, ListRules> = {
  rooms: { select: getRooms, key: 'id', entries: ['devices'] },
  devices: {
    select: getDeviceList,
    key: 'localDeviceId',
    entries: ['routinesRequireUpdate'],
    // Another one with each set-up.
    identity: ['aesKey'],
    together: [['routineInfoList', 'routineInfoUpdatedAt']],
    unguarded: ['updatedAt', 'onBoardingError', 'debugId'],
    chosen: [
      'name',
      'state',
      'reminders',
      'fade',
      'skin',
      'isWifiSignalStrengthIndicatorVisible',
      'notificationPermissions',
      'filterInfo',
      'separateDeviceEnabled',
    ],
  },
  deviceGroups: { select: getDeviceGroups, key: 'id', entries: ['devices'] },
  routines: {
    select: getRoutines,
    key: 'id',
    together: [['dayOfWeek', 'hour', 'minute']],
    identity: ['name', 'dayOfWeek', 'hour', 'minute', 'tasks'],
    isNumbered: true,
  },
  timers: {
    select: getTimers,
    key: 'id',
    together: [['runningUntil', 'savedDevices']],
    identity: ['name', 'duration', 'tasks'],
    isNumbered: true,
  },
  automations: {
    select: getAutomations,
    key: 'id',
    together: [['triggers', 'conditions', 'actions', 'soundEnabled']],
  },
};

export const listNames = Object.keys(homeLists) as ListName[];

/** The only record of its list. */
export const CONFIGURATION_ID = 'app';

/** Everything that the user changes here and the cloud keeps. */
export const keptLists = {
  ...homeLists,
  configuration: {
    select: (state: StoreState) => [{ id: CONFIGURATION_ID, ...configurationOf(state) }],
    key: 'id',
  },
  effects: {
    select: getAllEffects,
    key: 'id',
    together: [['colors', 'commands', 'duration']],
    reported: ['running_until'],
    identity: ['label', 'colors', 'commands'],
    isNumbered: true,
  },
} satisfies Record<string, ListRules>;

export type KeptName = keyof typeof keptLists;
export const keptNames = Object.keys(keptLists) as KeptName[];

export const isChosen = ({ chosen, reported }: ListRules, part: string): boolean =>
  chosen ? chosen.includes(part) : !reported?.includes(part);

/** The field that tells the records of a list apart. */
export const keyOf = (name: KeptName): string => keptLists[name].key;

export const byId = <R extends object>(name: KeptName, records: readonly R[]): Map<string, R> =>
  new Map(records.map((record) => [String(record[keyOf(name) as keyof R]), record]));
