import type { ListTimes } from '#/core/changeTimes';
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
  /** The fields that users choose, if not all. What is reported goes to the cloud with their next change. */
  chosen?: readonly string[];
  /** Fields that nobody takes off a record that stays. */
  lasting?: readonly string[];
  /** Whoever writes these last is right: their changes carry no time. */
  untimed?: readonly string[];
  /** The ids are small numbers, by which devices know the records: two phones may give the same one away. */
  isNumbered?: boolean;
  /** By a service of its own, while the times of its changes stand in the settings document. */
  savedApart?: boolean;
}

export const homeLists: Record<ListName, ListRules> = {
  rooms: { select: getRooms, key: 'id', entries: ['devices'] },
  devices: {
    select: getDeviceList,
    key: 'localDeviceId',
    entries: ['routinesRequireUpdate'],
    together: [['routineInfoList', 'routineInfoUpdatedAt']],
    unguarded: ['updatedAt', 'onBoardingError', 'debugId'],
    // Without them no phone reaches the device at home.
    lasting: ['aesKey', 'accessToken'],
    chosen: [
      'name',
      // By it the others reach the device, and automations name it.
      'cloudDeviceId',
      // Who has not heard of an update offers it again.
      'firmwareVersion',
      'mcuFirmwareVersion',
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
    isNumbered: true,
  },
  timers: {
    select: getTimers,
    key: 'id',
    together: [['runningUntil', 'savedDevices']],
    isNumbered: true,
  },
  automations: {
    select: getAutomations,
    key: 'id',
    together: [['triggers', 'conditions', 'actions', 'soundEnabled']],
    savedApart: true,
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
    untimed: ['running_until'],
    savedApart: true,
    isNumbered: true,
  },
} satisfies Record<string, ListRules>;

export type KeptName = keyof typeof keptLists;
export type Times = Partial<Record<KeptName, ListTimes>>;
export const keptNames = Object.keys(keptLists) as KeptName[];

/** The part that a new or a removed record has changed: whether there is one. */
export const WHOLE = '';

export const isChosen = ({ chosen }: ListRules, part: string): boolean =>
  part === WHOLE || (chosen?.includes(part) ?? true);

/** The field that tells the records of a list apart. */
export const keyOf = (name: KeptName): string => keptLists[name].key;

export const byId = <R extends object>(name: KeptName, records: readonly R[]): Map<string, R> =>
  new Map(records.map((record) => [String(record[keyOf(name) as keyof R]), record]));
