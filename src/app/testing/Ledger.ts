import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import type { Kind, WholeHome } from './tidyHome';

/** What a home says of each thing that users change by itself, such as "rooms/attic name": "Attic". */
export type Facts = ReadonlyMap<string, string>;

type Fields = Record<string, unknown>;

/** By what users know a record, and what they change of it. */
const things: Record<Kind, { name: string; parts: Record<string, (record: Fields) => unknown> }> = {
  rooms: { name: 'id', parts: { name: ({ name }) => name } },
  deviceGroups: { name: 'id', parts: { name: ({ name }) => name } },
  routines: {
    name: 'name',
    parts: {
      time: ({ dayOfWeek, hour, minute }) => `${hour}:${minute} on ${dayOfWeek}`,
      switch: ({ isEnabled }) => isEnabled,
      light: ({ tasks }) => (tasks as ScheduleTask[])[0]?.lampTask?.brightness,
    },
  },
  timers: { name: 'name', parts: { duration: ({ duration }) => duration } },
  devices: {
    name: 'localDeviceId',
    parts: { name: ({ name }) => name, key: ({ accessToken }) => accessToken },
  },
  automations: {
    name: 'id',
    parts: {
      name: ({ name }) => name,
      condition: ({ conditions }) => (conditions as { name: string }[])[0]?.name,
    },
  },
  effects: { name: 'label', parts: { colors: ({ colors }) => colors, icon: ({ icon }) => icon } },
};

const PLACE = 'place of ';

/** Whether a thing says where a device is. Without a room or group it is still there itself. */
export const isPlace = (thing: string): boolean => thing.startsWith(PLACE);
export const isRoomOf = (thing: string): boolean => isPlace(thing) && thing.endsWith(' in rooms');

/** A device goes out of the room or group that somebody removes, also if he did not know that it was there. */
export const leftIn = (facts: Facts, thing: string, value: string | undefined): string | undefined =>
  isPlace(thing) && !facts.has(`${value} name`) ? undefined : value;

/** Two records of one name give a fact that nobody has made. */
export function factsOf(home: WholeHome): Facts {
  const facts = new Map<string, string>();
  const add = (thing: string, value: unknown) =>
    facts.set(thing, facts.has(thing) ? `${facts.get(thing)} and ${value}` : String(value));
  for (const [kind, { name, parts }] of Object.entries(things))
    for (const record of home[kind as Kind])
      for (const [part, read] of Object.entries(parts)) add(`${kind}/${record[name]} ${part}`, read(record));
  // A device is in one room at most, and in any group or not.
  for (const kind of ['rooms', 'deviceGroups'] as const)
    for (const { id, devices } of home[kind])
      for (const device of devices as string[])
        add(`${PLACE}${device} in ${kind === 'rooms' ? kind : id}`, `${kind}/${id}`);
  return facts;
}

export interface Deed {
  who: string;
  thing: string;
  /** Nothing for what was removed. */
  value: string | undefined;
  before: string | undefined;
  at: number;
  /** The user was told that the cloud has it; all else goes there by itself. */
  isSure: boolean;
  /** When the cloud had it first. */
  takenAt?: number;
  /** When another list took it from the cloud again. */
  lostAt?: number;
}

interface Absence {
  who: string;
  from: number;
  /** The phone has yet to hear whether the cloud took everything. */
  isUnsure: boolean;
}

/** What users did to a home, what the cloud has taken of it, and so what is right. */
export class Ledger {
  #deeds: Deed[] = [];
  #absences: Absence[] = [];
  #first: Facts;
  #inCloud: Facts;
  /** Lists that are so far apart don't meet on their way. */
  #apart: number;

  constructor(first: Facts, apart: number) {
    this.#first = first;
    this.#inCloud = first;
    this.#apart = apart;
  }

  note(who: string, before: Facts, after: Facts, isSure = true): Deed[] {
    const deeds = differing(before, after).map(
      (thing): Deed => ({
        who,
        thing,
        value: after.get(thing),
        before: before.get(thing),
        at: Date.now(),
        isSure,
        ...(this.#inCloud.get(thing) === after.get(thing) && { takenAt: Date.now() }),
      }),
    );
    this.#deeds.push(...deeds);
    return deeds;
  }

  noteAway(who: string, isUnsure: boolean): void {
    this.#absences.push({ who, from: Date.now(), isUnsure });
  }

  /** To be called with every change in the cloud. */
  lookAtCloud(facts: Facts): void {
    const now = Date.now();
    for (const thing of differing(this.#inCloud, facts)) {
      for (const deed of this.#deeds) {
        if (deed.thing !== thing) continue;
        if (deed.value === facts.get(thing)) {
          deed.takenAt ??= now;
          deed.lostAt = undefined;
        } else if (deed.value === this.#inCloud.get(thing)) deed.lostAt = now;
      }
    }
    this.#inCloud = facts;
  }

  /** What is wrong with a home after all that, each with its story. */
  findFaults(facts: Facts): string[] {
    const things = new Set([
      ...this.#first.keys(),
      ...facts.keys(),
      ...this.#deeds.map(({ thing }) => thing),
    ]);
    return [...things].flatMap((thing) => {
      const first = { who: 'nobody', thing, value: this.#first.get(thing), at: 0, takenAt: 0, isSure: true };
      const left = (value: string | undefined) => leftIn(facts, thing, value);
      const deeds: Deed[] = [{ ...first, before: undefined }, ...this.#deeds]
        .filter((deed) => deed.thing === thing)
        .map((deed) => ({ ...deed, value: left(deed.value), before: left(deed.before) }));
      const value = facts.get(thing);
      const isRight = deeds.some(
        (deed) => deed.value === value && !deeds.some((other) => this.#overrules(other, deed)),
      );
      return isRight ? [] : `${thing} is ${value}:\n${deeds.map(tell).join('\n')}`;
    });
  }

  #overrules(deed: Deed, other: Deed): boolean {
    if (deed.value === other.value || !deed.isSure || other.takenAt === undefined) return false;
    if (this.#isExcused(deed) || this.#mayInsist(deed, other)) return false;
    // Whoever changes what is removed has not heard of that, and brings nothing back.
    if (other.value === undefined && deed.before !== undefined && !isPlace(deed.thing)) return false;
    const isLater = deed.takenAt !== undefined && deed.takenAt - other.takenAt > this.#apart;
    const isRevision = deed.before === other.value && deed.at - other.takenAt > this.#apart;
    return isLater || isRevision;
  }

  /** Who doesn't know that the cloud took his deed does it again when all is as it was before. */
  #mayInsist(deed: Deed, { who, at, before }: Deed): boolean {
    const next = this.#absences.find((absence) => absence.who === who && absence.from >= at);
    return deed.value === before && next !== undefined && next.isUnsure;
  }

  /** A late list may have undone it in the moment in which its phone was put away. */
  #isExcused({ who, at, takenAt, lostAt }: Deed): boolean {
    if (takenAt === undefined || lostAt === undefined || lostAt - takenAt > this.#apart) return false;
    return this.#absences.some(
      (absence) => absence.who === who && absence.from >= at && absence.from < lostAt + this.#apart,
    );
  }
}

export const differing = (one: Facts, other: Facts): string[] =>
  [...new Set([...one.keys(), ...other.keys()])].filter((thing) => one.get(thing) !== other.get(thing));

const tell = ({ who, value, at, takenAt, lostAt, isSure }: Deed): string =>
  [
    `  ${who} at ${at % 1_000_000}: ${value}`,
    takenAt && `taken ${takenAt % 1_000_000}`,
    lostAt && `lost ${lostAt % 1_000_000}`,
    !isSure && 'perhaps',
  ]
    .filter(Boolean)
    .join(', ');
