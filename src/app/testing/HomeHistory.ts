import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import type { WholeHome } from './wholeHome';

/** The values of everything that users can change separately, by names such as "name of Room 1". */
export type HomeFields = Map<string, unknown>;

interface Change {
  field: string;
  /** Undefined if the record was removed. */
  value: unknown;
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

interface UnconfirmedRequest {
  /** The names of what the request changes, such as "Effect 1". Names of fields end with these. */
  fields: readonly string[];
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
    this.#latest = [...firstValues].map(([field, value]) => ({ field, value, ...longAgo }));
  }

  add(change: Change): void {
    this.#latest = [...this.#latest.filter((earlier) => !isReplaced(earlier, change)), change];
  }

  /** Returns a sentence about each field that has a wrong value. */
  findFaults(home: HomeFields): string[] {
    const fields = new Set([...home.keys(), ...this.#latest.map(({ field }) => field)]);
    return [...fields].flatMap((field) => {
      if (this.#mayBeOverwritten(field)) return [];
      const value = home.get(field);
      const expected = this.#getLatestValues(field).map((latest) => getPresentValue(field, latest, home));
      return expected.includes(value)
        ? []
        : `The ${field} is ${value} instead of ${expected.map(String).join(' or ')}`;
    });
  }

  /** Whether an unconfirmed request may have changed the field later than everybody else. */
  #mayBeOverwritten(field: string): boolean {
    const isChangedAfter = (time: number) =>
      this.#latest.some((change) => change.field === field && change.from > time);
    return [...this.unconfirmed].some(
      ({ fields, sentAt }) =>
        fields.some((name) => field.endsWith(name)) && !isChangedAfter(sentAt + LONGEST_REQUEST),
    );
  }

  /** Returns several values if users changed the field at almost the same time, because each of them may win. */
  #getLatestValues(field: string): unknown[] {
    const values = this.#latest.filter((change) => change.field === field).map(({ value }) => value);
    const isMissing = values.length === 0 || values.includes(undefined);
    return isMissing ? [undefined] : values;
  }
}

/** Whether a later change certainly wins over an earlier one. Nothing wins over a removal. */
const isReplaced = (earlier: Change, later: Change): boolean =>
  earlier.field === later.field &&
  earlier.value !== undefined &&
  (earlier.user === later.user || later.from - earlier.until > MAX_TIME_DIFFERENCE);

/** Returns what a value has become without a change by a user. */
function getPresentValue(field: string, value: unknown, home: HomeFields): unknown {
  if (field.startsWith('end of') && Number(value) < Date.now()) return 0; // the timer has ended
  if (field.startsWith('room of') && !home.has(`name of ${value}`)) return NO_ROOM; // the room was removed
  if (field.startsWith('name of lamp') && !home.has(field)) return undefined; // the lamp has a new key
  return value;
}

export const NO_ROOM = 'no room';

type Named = { name: string };

export function listFields(home: WholeHome): HomeFields {
  const fields: HomeFields = new Map([['music port', home.settings.musicPort]]);
  const set = (field: string, value: unknown) => fields.set(field, fields.has(field) ? 'duplicated' : value);
  for (const { id, name } of [...home.rooms, ...home.deviceGroups]) set(`name of ${id}`, name);
  for (const { localDeviceId: lamp, accessToken: key, name } of home.devices) {
    const hasLamp = ({ devices }: Record<string, unknown>) => (devices as unknown[]).includes(lamp);
    const roomsWithLamp = home.rooms.filter(hasLamp).map(({ id }) => id);
    set(`key of ${lamp}`, key);
    set(`name of lamp ${lamp} with the key ${key}`, name);
    set(`room of ${lamp}`, roomsWithLamp.join(' and ') || NO_ROOM);
    for (const group of home.deviceGroups) set(`place of ${lamp} in ${group.id}`, hasLamp(group));
  }
  for (const { name, isEnabled, dayOfWeek, hour, minute, tasks } of home.routines) {
    set(`switch of ${name}`, isEnabled);
    set(`time of ${name}`, `${dayOfWeek} ${hour}:${minute}`);
    set(`light of ${name}`, (tasks as ScheduleTask[])[0]!.lampTask!.brightness);
  }
  for (const { name, duration, runningUntil } of home.timers) {
    set(`duration of ${name}`, duration);
    set(`end of ${name}`, runningUntil || 0);
  }
  for (const { name, conditions, actions } of home.automations) {
    set(`condition of ${name}`, (conditions as Named[])[0]?.name ?? 'none');
    set(`action of ${name}`, (actions as Named[])[0]?.name ?? 'none');
  }
  for (const { label, colors, icon } of home.effects) {
    set(`colors of ${label}`, String(colors));
    set(`icon of ${label}`, String(icon));
  }
  return fields;
}
