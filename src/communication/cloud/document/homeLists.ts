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

export type HomeLists = Required<Omit<SettingsDocument, 'configuration'>>;
export type ListName = keyof HomeLists;

export interface ListRules extends PartRules {
  select(state: StoreState): readonly object[];
  key: string;
  /**
   * The fields that users change. By default, all fields. Other fields contain values that devices report, and are
   * uploaded together with the next change by a user.
   */
  userFields?: readonly string[];
  /** Fields that a record never loses. If another version of the record lacks them, this phone's values are kept. */
  lasting?: readonly string[];
  /** Fields whose changes get no timestamps. The last phone to write them wins. */
  untimed?: readonly string[];
  /** Whether the ids are small numbers, because devices use them as well. Two phones may assign the same number. */
  isNumbered?: boolean;
  /** Whether the list is saved by a service of its own. The times of its changes are still in the settings document. */
  savedSeparately?: boolean;
}

export const homeLists: Record<ListName, ListRules> = {
  rooms: { select: getRooms, key: 'id', entries: ['devices'] },
  devices: {
    select: getDeviceList,
    key: 'localDeviceId',
    entries: ['routinesRequireUpdate'],
    together: [['routineInfoList', 'routineInfoUpdatedAt']],
    lastWriteWins: ['updatedAt', 'onBoardingError', 'debugId'],
    // Without these keys, no phone can reach the device at home.
    lasting: ['aesKey', 'accessToken'],
    userFields: [
      'name',
      // Other phones reach the device by this id, and automations refer to it.
      'cloudDeviceId',
      // Without the version, other phones would offer an installed update again.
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
    savedSeparately: true,
  },
};

export const listNames = Object.keys(homeLists) as ListName[];

/** The id of the configuration, which is the only record in its list. */
export const CONFIGURATION_ID = 'app';

/** All lists that users can change in the app and that the cloud stores. */
export const syncedLists = {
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
    savedSeparately: true,
    isNumbered: true,
  },
} satisfies Record<string, ListRules>;

export type SyncedListName = keyof typeof syncedLists;
export type Times = Partial<Record<SyncedListName, ListTimes>>;
export const syncedListNames = Object.keys(syncedLists) as SyncedListName[];

/** In a list of changed parts, this stands for the whole record: it was created or removed. */
export const WHOLE = '';

export const isUserField = ({ userFields }: ListRules, part: string): boolean =>
  part === WHOLE || (userFields?.includes(part) ?? true);

/** The field that identifies the records of a list. */
export const keyOf = (name: SyncedListName): string => syncedLists[name].key;

export const byId = <R extends object>(name: SyncedListName, records: readonly R[]): Map<string, R> =>
  new Map(records.map((record) => [String(record[keyOf(name) as keyof R]), record]));
