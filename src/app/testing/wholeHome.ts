import type { DeviceRef } from '#/devices/deviceRef';
import { cloud, type Phone } from './phonesOfOneCloud';

export type Kind = 'rooms' | 'deviceGroups' | 'routines' | 'timers' | 'devices' | 'automations' | 'effects';

export type WholeHome = Record<Kind, Record<string, unknown>[]>;

export const account = () =>
  cloud.data.value.accounts.find(({ email }) => email === cloud.demoAccount.email)!;

export const savedRooms = () => account().settings.rooms.map(({ name }) => name);

/** Everything as it is compared: the order of lists says nothing, nor do times by some phone's clock. */
function tidy(home: Record<Kind, object>): WholeHome {
  const tidied = Object.entries(home).map(([kind, records]) => {
    const list = Object.values(JSON.parse(JSON.stringify(records)) as object).map(
      ({ updatedAt: _, routinesRequireUpdateSince: __, duration, devices, ...record }) => ({
        ...record,
        ...(duration && { duration }),
        ...(devices && { devices: devices.map(({ localDeviceId }: DeviceRef) => localDeviceId).sort() }),
      }),
    );
    return [kind, list.sort((one, other) => JSON.stringify(one).localeCompare(JSON.stringify(other)))];
  });
  return Object.fromEntries(tidied);
}

export function homeOf(phone: Phone): WholeHome {
  const { rooms, deviceGroups, effects, ...state } = phone.store.getState();
  const { routines, timers, automations, devices } = state;
  const lists = { rooms: rooms.list, deviceGroups: deviceGroups.list, effects: effects.list };
  return tidy({ ...lists, routines, timers, automations, devices });
}

export function homeInCloud(): WholeHome {
  const { settings, effects } = account();
  const { configuration: _, ...lists } = settings;
  return tidy({ ...lists, effects });
}
