import type { StoreState } from '#/core/store/storeAccess';
import type { DeviceRef } from '#/devices/deviceRef';

export type Kind = 'rooms' | 'deviceGroups' | 'routines' | 'timers' | 'devices' | 'automations' | 'effects';

export type WholeHome = Record<Kind, Record<string, unknown>[]>;

/** What phones hear from the devices themselves; the cloud has it as of the user's last change. */
const reported = [
  'openSlotCount',
  'slotTrackStatus',
  'routineClocks',
  'routineInfoList',
  'routineInfoUpdatedAt',
  'routinesRequireUpdate',
  'routinesRequireUpdateSince',
  'updatedAt',
  'debugId',
];

/** Everything as it is compared: the order of lists says nothing, nor does what devices report. */
export function tidyHome<K extends string>(home: Record<K, object>): Record<K, Record<string, unknown>[]> {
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

/** What a phone has of the home, list by list. */
export function listsInStore({ rooms, deviceGroups, effects, ...state }: StoreState): Record<Kind, object> {
  const { routines, timers, automations, devices } = state;
  const lists = { rooms: rooms.list, deviceGroups: deviceGroups.list, effects: effects.list };
  return { ...lists, routines, timers, automations, devices };
}
