import type { StoreState } from '#/core/store/storeAccess';
import type { DeviceRef } from '#/devices/deviceRef';

export type Kind = 'rooms' | 'deviceGroups' | 'routines' | 'timers' | 'devices' | 'automations' | 'effects';

export type WholeHome = Record<Kind, Record<string, unknown>[]>;

/** Fields that devices report. The cloud only gets them with the user's next change, so its values may be older. */
const reported = [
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

/** Prepares a home for a comparison that ignores the order of lists and the fields that devices report. */
export function normalizeHome<K extends string>(
  home: Record<K, object>,
): Record<K, Record<string, unknown>[]> {
  const tidied = Object.entries(home).map(([kind, records]) => {
    const list = Object.values(JSON.parse(JSON.stringify(records)) as object).map(
      ({ duration, devices, ...record }) => ({
        ...Object.fromEntries(Object.entries(record).filter(([field]) => !reported.includes(field))),
        ...(duration && { duration }),
        ...(devices && { devices: devices.map(({ localDeviceId }: DeviceRef) => localDeviceId).sort() }),
      }),
    );
    return [kind, list.sort((one, other) => JSON.stringify(one).localeCompare(JSON.stringify(other)))];
  });
  return Object.fromEntries(tidied) as Record<K, Record<string, unknown>[]>;
}

/** Returns the home's lists in a phone's store. */
export function listsInStore({ rooms, deviceGroups, effects, ...state }: StoreState): Record<Kind, object> {
  const { routines, timers, automations, devices } = state;
  const lists = { rooms: rooms.list, deviceGroups: deviceGroups.list, effects: effects.list };
  return { ...lists, routines, timers, automations, devices };
}
