import type { StoreState } from '#/core/store/storeAccess';
import type { DeviceRef } from '#/devices/deviceRef';
import { MUSIC_SYNC_DEFAULT_NETWORK_PORT } from '#/devices/effects/musicSyncSlice';
import type { Account } from '../../../simulated-home/cloud/cloudData';

/*
 * The whole home of an account, in a form in which the cloud's version can be compared with those of the phones. Two of the
 * app's own settings are included as a sample.
 */

const LISTS = ['rooms', 'deviceGroups', 'devices', 'routines', 'timers', 'automations', 'effects'] as const;
type ListName = (typeof LISTS)[number];
type Fields = Record<string, unknown>;
export type WholeHome = Record<ListName, Fields[]> & { settings: Fields };

export function homeOnPhone({ musicSync, app, ...state }: StoreState): WholeHome {
  const { rooms, deviceGroups, effects } = state;
  return {
    ...tidy({ ...state, rooms: rooms.list, deviceGroups: deviceGroups.list, effects: effects.list }),
    settings: { musicPort: musicSync.network.broadcastPort, isAlexaLinked: app.isAlexaLinked },
  };
}

export function homeInCloud({ settings, effects }: Pick<Account, 'settings' | 'effects'>): WholeHome {
  const { configuration, ...lists } = settings;
  const { broadcastPort = MUSIC_SYNC_DEFAULT_NETWORK_PORT } = (configuration.music ?? {}) as Fields;
  return {
    ...tidy({ ...lists, effects }),
    settings: { musicPort: broadcastPort, isAlexaLinked: configuration.isAlexaLinked ?? false },
  };
}

/** Fields that devices report. The cloud only gets them with the user's next change, so its values may be older. */
const REPORTED = [
  'openSlotCount',
  'slotTrackStatus',
  'clockLag',
  'routineInfoList',
  'routineInfoUpdatedAt',
  'routinesRequireUpdate',
  'routinesRequireUpdateSince',
  'updatedAt',
  'debugId',
];

/** Removes differences that mean nothing. */
function tidy(home: Record<ListName, object>): Record<ListName, Fields[]> {
  const entries = LISTS.map((name) => [name, Object.values(home[name]).map(tidyRecord)]);
  const { routines, timers, ...lists } = Object.fromEntries(entries) as Record<ListName, Fields[]>;
  // Unlike the other lists, users see these two in the order of their numbers.
  const byId = (one: Fields, other: Fields) => Number(one.id) - Number(other.id);
  return { ...lists, routines: routines.sort(byId), timers: timers.sort(byId) };
}

function tidyRecord(record: object): Fields {
  const { duration, devices, ...fields } = JSON.parse(JSON.stringify(record));
  for (const name of REPORTED) delete fields[name];
  return {
    ...fields,
    ...(duration && { duration }), // missing in effects without a duration, or null
    ...(devices && { devices: devices.map(({ localDeviceId }: DeviceRef) => localDeviceId).sort() }),
  };
}
