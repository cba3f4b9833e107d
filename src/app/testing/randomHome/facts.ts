import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import type { Kind, WholeHome } from '../normalizeHome';

/**
 * Everything that users can change separately, as a map from fields to values, such as "rooms/attic name" to "Attic".
 */
export type Facts = ReadonlyMap<string, string>;

type Fields = Record<string, unknown>;

/** For each kind of record: the property that identifies it for users, and the parts that they can change. */
const recordKinds: Record<Kind, { key: string; parts: Record<string, (record: Fields) => unknown> }> = {
  rooms: { key: 'id', parts: { name: ({ name }) => name } },
  deviceGroups: { key: 'id', parts: { name: ({ name }) => name } },
  routines: {
    key: 'name',
    parts: {
      time: ({ dayOfWeek, hour, minute }) => `${hour}:${minute} on ${dayOfWeek}`,
      switch: ({ isEnabled }) => isEnabled,
      light: ({ tasks }) => (tasks as ScheduleTask[])[0]?.lampTask?.brightness,
    },
  },
  timers: { key: 'name', parts: { duration: ({ duration }) => duration } },
  devices: {
    key: 'localDeviceId',
    parts: { name: ({ name }) => name, key: ({ accessToken }) => accessToken },
  },
  automations: {
    key: 'id',
    parts: {
      name: ({ name }) => name,
      condition: ({ conditions }) => (conditions as { name: string }[])[0]?.name,
    },
  },
  effects: { key: 'label', parts: { colors: ({ colors }) => colors, icon: ({ icon }) => icon } },
};

const PLACE = 'place of ';

/** Whether the field is the room or group of a device. If it is missing, the device itself still exists. */
export const isPlace = (field: string): boolean => field.startsWith(PLACE);
export const isRoomOf = (field: string): boolean => isPlace(field) && field.endsWith(' in rooms');

/**
 * Returns the value, or undefined if it is a room or group that has been removed. A removal also takes out devices that
 * other users have just added.
 */
export const withoutRemovedPlace = (
  facts: Facts,
  field: string,
  value: string | undefined,
): string | undefined => (isPlace(field) && !facts.has(`${value} name`) ? undefined : value);

/**
 * Lists everything that users can change in a home. If two records have the same name, their values are joined into one
 * that no user has set, which counts as a fault.
 */
export function factsOf(home: WholeHome): Facts {
  const facts = new Map<string, string>();
  const add = (field: string, value: unknown) =>
    facts.set(field, facts.has(field) ? `${facts.get(field)} and ${value}` : String(value));
  for (const [kind, { key, parts }] of Object.entries(recordKinds))
    for (const record of home[kind as Kind])
      for (const [part, read] of Object.entries(parts)) add(`${kind}/${record[key]} ${part}`, read(record));
  // A device is in one room at most, but in any number of groups.
  for (const kind of ['rooms', 'deviceGroups'] as const)
    for (const { id, devices } of home[kind])
      for (const device of devices as string[])
        add(`${PLACE}${device} in ${kind === 'rooms' ? kind : id}`, `${kind}/${id}`);
  return facts;
}

export const findChangedFields = (one: Facts, other: Facts): string[] =>
  [...new Set([...one.keys(), ...other.keys()])].filter((field) => one.get(field) !== other.get(field));
