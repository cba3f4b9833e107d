import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import type { Kind, WholeHome } from './normalizeHome';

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

export interface Change {
  user: string;
  field: string;
  /** Undefined if the field was removed. */
  value: string | undefined;
  before: string | undefined;
  at: number;
  /** Whether the change counts: it is uploaded automatically, or the user saw that the cloud has saved it. */
  isSure: boolean;
  /** When the cloud first had the value. */
  savedAt?: number;
  /** When the cloud last replaced the value with another one. */
  lostAt?: number;
}

interface Absence {
  user: string;
  from: number;
  /** Whether the phone didn't know yet if the cloud had saved everything. */
  hasUnsavedChanges: boolean;
}

/**
 * Records what users have changed in a home and what the cloud has saved of it, and finds out which values are right.
 */
export class Ledger {
  #changes: Change[] = [];
  #absences: Absence[] = [];
  #initial: Facts;
  #inCloud: Facts;
  /** The time in milliseconds after which saves can't overtake each other. */
  #minGap: number;

  constructor(initial: Facts, minGap: number) {
    this.#initial = initial;
    this.#inCloud = initial;
    this.#minGap = minGap;
  }

  /**
   * Records the differences between what a user's phone has shown before and after an action.
   *
   * @param isSure False if it is still unknown whether the cloud saves the changes.
   */
  recordChanges(
    user: string,
    { before, after, isSure = true }: { before: Facts; after: Facts; isSure?: boolean },
  ): Change[] {
    const changes = findChangedFields(before, after).map(
      (field): Change => ({
        user,
        field,
        value: after.get(field),
        before: before.get(field),
        at: Date.now(),
        isSure,
        ...(this.#inCloud.get(field) === after.get(field) && { savedAt: Date.now() }),
      }),
    );
    this.#changes.push(...changes);
    return changes;
  }

  recordClosing(user: string, hasUnsavedChanges: boolean): void {
    this.#absences.push({ user, from: Date.now(), hasUnsavedChanges });
  }

  /** Has to be called after every change in the cloud. */
  recordCloudState(facts: Facts): void {
    const now = Date.now();
    for (const field of findChangedFields(this.#inCloud, facts)) {
      for (const change of this.#changes) {
        if (change.field !== field) continue;
        if (change.value === facts.get(field)) {
          change.savedAt ??= now;
          change.lostAt = undefined;
        } else if (change.value === this.#inCloud.get(field)) change.lostAt = now;
      }
    }
    this.#inCloud = facts;
  }

  /** Returns the fields whose final value is wrong, each with all its changes. */
  findFaults(facts: Facts): string[] {
    const fields = new Set([
      ...this.#initial.keys(),
      ...facts.keys(),
      ...this.#changes.map(({ field }) => field),
    ]);
    return [...fields].flatMap((field) => {
      const initial = {
        user: 'nobody',
        field,
        value: this.#initial.get(field),
        at: 0,
        savedAt: 0,
        isSure: true,
      };
      const withoutRemoved = (value: string | undefined) => withoutRemovedPlace(facts, field, value);
      const changes: Change[] = [{ ...initial, before: undefined }, ...this.#changes]
        .filter((change) => change.field === field)
        .map((change) => ({
          ...change,
          value: withoutRemoved(change.value),
          before: withoutRemoved(change.before),
        }));
      const value = facts.get(field);
      const isRight = changes.some(
        (change) => change.value === value && !changes.some((other) => this.#overrules(other, change)),
      );
      return isRight ? [] : `${field} is ${value}:\n${changes.map(describeChange).join('\n')}`;
    });
  }

  #overrules(change: Change, other: Change): boolean {
    if (change.value === other.value || !change.isSure || other.savedAt === undefined) return false;
    if (this.#mayBeLost(change) || this.#mayRepeat(change, other)) return false;
    // A user who changes a removed record didn't know of the removal. Their change doesn't bring the record back.
    if (other.value === undefined && change.before !== undefined && !isPlace(change.field)) return false;
    const isLater = change.savedAt !== undefined && change.savedAt - other.savedAt > this.#minGap;
    const isRevision = change.before === other.value && change.at - other.savedAt > this.#minGap;
    return isLater || isRevision;
  }

  /**
   * Whether a user's phone may repeat a change that somebody else has undone. This happens if the phone was closed
   * before it knew that the cloud had saved the change.
   */
  #mayRepeat(change: Change, { user, at, before }: Change): boolean {
    const next = this.#absences.find((absence) => absence.user === user && absence.from >= at);
    return change.value === before && next !== undefined && next.hasUnsavedChanges;
  }

  /**
   * Whether a change may be lost, because a late save from another phone undid it just when its own phone was closed.
   */
  #mayBeLost({ user, at, savedAt, lostAt }: Change): boolean {
    if (savedAt === undefined || lostAt === undefined || lostAt - savedAt > this.#minGap) return false;
    return this.#absences.some(
      (absence) => absence.user === user && absence.from >= at && absence.from < lostAt + this.#minGap,
    );
  }
}

export const findChangedFields = (one: Facts, other: Facts): string[] =>
  [...new Set([...one.keys(), ...other.keys()])].filter((field) => one.get(field) !== other.get(field));

const describeChange = ({ user, value, at, savedAt, lostAt, isSure }: Change): string =>
  [
    `  ${user} at ${at % 1_000_000}: ${value}`,
    savedAt && `saved ${savedAt % 1_000_000}`,
    lostAt && `lost ${lostAt % 1_000_000}`,
    !isSure && 'uncertain',
  ]
    .filter(Boolean)
    .join(', ');
