import type { Effect } from '#/devices/effects/effect';
import type { Automation } from '#/devices/schedules/automation';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import type { WholeHome } from './wholeHome';

/** Something that users can change separately, such as the icon of an effect. */
interface Field {
  record: string;
  part: string;
  /** Undefined if the record was removed. */
  value: unknown;
}

const nameOf = ({ record, part }: Field): string => `${part} of ${record}`;

/** All fields of a home, by names such as "icon of Effect 1". */
type HomeFields = Map<string, Field>;

/** Returns the fields of records that are given as `{ 'Effect 1': { icon: 'flame' } }`. */
export function toFields(records: Record<string, object>): HomeFields {
  const fields = Object.entries(records).flatMap(([record, parts]) =>
    Object.entries(parts).map(([part, value]) => ({ record, part, value })),
  );
  return new Map(fields.map((field) => [nameOf(field), field]));
}

interface Change extends Field {
  user: string;
  /** When the user made the change. */
  from: number;
  /** When the phone showed the change. Some changes have to reach the cloud or a lamp before that. */
  until: number;
}

/**
 * By how many milliseconds the cloud time of two phones may differ. A phone that hasn't had a quick response from the
 * cloud yet doesn't know the time more precisely.
 */
export const MAX_TIME_DIFFERENCE = 6_000;

/** After this time in milliseconds, a request has either changed the cloud, or it is lost. */
const LONGEST_REQUEST = 30_000;

/** What a request changes: one part of a record, or all of it. */
export interface Target {
  record: string;
  part?: string;
}

export const includesField = (targets: readonly Target[], { record, part }: Field): boolean =>
  targets.some((target) => target.record === record && (target.part ?? part) === part);

interface UnconfirmedRequest {
  targets: readonly Target[];
  sentAt: number;
}

/** Records what users change, and finds the fields that don't have their latest value in the end. */
export class HomeHistory {
  /** All changes that no later one has replaced. */
  #latest: Change[];
  /** The cloud may carry out a request even if it fails. So any value is right unless the field was changed much later. */
  readonly unconfirmed = new Set<UnconfirmedRequest>();

  constructor(firstValues: HomeFields) {
    const longAgo = { user: '', from: Number.NEGATIVE_INFINITY, until: Number.NEGATIVE_INFINITY };
    this.#latest = [...firstValues.values()].map((field) => ({ ...field, ...longAgo }));
  }

  add(change: Change): void {
    this.#latest = [...this.#latest.filter((earlier) => !isReplaced(earlier, change)), change];
  }

  /** Returns a sentence about each field that has a wrong value. */
  findFaults(home: HomeFields): string[] {
    const fields = new Map([...this.#latest.map((change) => [nameOf(change), change] as const), ...home]);
    return [...fields].flatMap(([name, field]) => {
      if (this.#mayBeOverwritten(field)) return [];
      const value = home.get(name)?.value;
      const expected = this.#getLatestValues(field).map((latest) => getPresentValue(field, latest, home));
      return expected.includes(value)
        ? []
        : `The ${name} is ${value} instead of ${expected.map(String).join(' or ')}`;
    });
  }

  /** Whether an unconfirmed request may have changed the field later than everybody else. */
  #mayBeOverwritten(field: Field): boolean {
    const isChangedAfter = (time: number) => this.#getLatest(field).some(({ from }) => from > time);
    return [...this.unconfirmed].some(
      ({ targets, sentAt }) => includesField(targets, field) && !isChangedAfter(sentAt + LONGEST_REQUEST),
    );
  }

  /** Returns several values if users changed the field at almost the same time, because each of them may win. */
  #getLatestValues(field: Field): unknown[] {
    const values = this.#getLatest(field).map(({ value }) => value);
    const isMissing = values.length === 0 || values.includes(undefined);
    return isMissing ? [undefined] : values;
  }

  #getLatest = (field: Field): Change[] => this.#latest.filter((change) => nameOf(change) === nameOf(field));
}

/** Whether a later change certainly wins over an earlier one. Nothing wins over a removal. */
const isReplaced = (earlier: Change, later: Change): boolean =>
  nameOf(earlier) === nameOf(later) &&
  earlier.value !== undefined &&
  (earlier.user === later.user || later.from - earlier.until > MAX_TIME_DIFFERENCE);

/** Returns what a value has become without a change by a user. */
function getPresentValue(field: Field, value: unknown, home: HomeFields): unknown {
  if (field.part === 'end' && Number(value) < Date.now()) return 0; // the timer has ended
  if (field.part === 'room' && !home.has(`name of ${value}`)) return NO_ROOM; // the room was removed
  if (field.part === 'name with this key' && !home.has(nameOf(field))) return undefined; // the lamp has a new key
  return value;
}

export const NO_ROOM = 'no room';

interface TypedLists {
  routines: Routine[];
  timers: Timer[];
  automations: Automation[];
  effects: Effect[];
}

export function listFields(home: WholeHome): HomeFields {
  const { routines, timers, automations, effects } = home as unknown as TypedLists;
  const records: Record<string, object> = { 'music sync': { port: home.settings.musicPort } };
  const add = (record: unknown, parts: object) => {
    const isDuplicate = `${record}` in records;
    records[`${record}`] = isDuplicate ? { duplicate: 'present' } : parts;
  };
  for (const { id, name } of [...home.rooms, ...home.deviceGroups]) add(id, { name });
  for (const { localDeviceId: lamp, accessToken: key, name } of home.devices) {
    const hasLamp = ({ devices }: Record<string, unknown>) => (devices as unknown[]).includes(lamp);
    const roomsWithLamp = home.rooms.filter(hasLamp).map(({ id }) => id);
    add(lamp, { key, room: roomsWithLamp.join(' and ') || NO_ROOM });
    add(`${lamp} with the key ${key}`, { 'name with this key': name });
    for (const group of home.deviceGroups) add(`${lamp} in ${group.id}`, { place: hasLamp(group) });
  }
  for (const { name, isEnabled, dayOfWeek, hour, minute, tasks } of routines) {
    const { brightness } = tasks[0]!.lampTask!;
    add(name, { switch: isEnabled, time: `${dayOfWeek} ${hour}:${minute}`, light: brightness });
  }
  for (const { name, duration, runningUntil } of timers) add(name, { duration, end: runningUntil || 0 });
  for (const { name, conditions, actions } of automations)
    add(name, { condition: conditions?.[0]?.name ?? 'none', action: actions?.[0]?.name ?? 'none' });
  for (const { label, colors, icon } of effects) add(label, { colors: String(colors), icon: String(icon) });
  return toFields(records);
}
