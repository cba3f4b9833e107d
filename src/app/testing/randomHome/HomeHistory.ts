import { normalizeHome } from '../normalizeHome';
import type { SharedHome } from '../virtualHome/VirtualHome';
import { type Facts, factsOf, findChangedFields, isPlace, isRoomOf, withoutRemovedPlace } from './facts';

/** The end of a timer that isn't running. */
const NONE = 'none';
const isTimerEnd = (field: string): boolean => field.endsWith(' end');

/**
 * By how many milliseconds the cloud time of two phones may differ. A phone that hasn't had a quick response from the
 * cloud yet doesn't know the time more precisely.
 */
export const MAX_TIME_DIFFERENCE_MS = 6000;

export function factsIn(home: SharedHome): Facts {
  const tidy = normalizeHome(home);
  const ends = tidy.timers.map(
    ({ name, runningUntil }) => [`timers/${name} end`, String(runningUntil || NONE)] as const,
  );
  return new Map([...factsOf(tidy), ...ends, ['port for music', String(tidy.settings[0]!.port)]]);
}

/**
 * Returns what a value should be now if no user has changed it: a timer may have ended, or a room may have been
 * removed.
 */
const getCurrentValue = (facts: Facts, field: string, value: string | undefined): string | undefined =>
  isTimerEnd(field) && Number(value) < Date.now() + MAX_TIME_DIFFERENCE_MS
    ? NONE
    : withoutRemovedPlace(facts, field, value);

interface Change {
  user: string;
  /** Undefined if the field was removed. */
  value: string | undefined;
  /** The earlier changes of the same field that the user could know of. */
  knownChanges: ReadonlySet<Change>;
  /** When the user began to make the change, in cloud time. */
  from: number;
  /** When the change was made, in cloud time. */
  until: number;
  /** Whether the change comes from a new setup of the device. Changes from before that setup no longer count. */
  isNewSetup: boolean;
  /** Whether it is unknown if the cloud has saved the change. */
  isUncertain: boolean;
  /** Whether the user is still waiting for the result. */
  isPending?: boolean;
}

const isRemoval = (field: string, { value }: Change): boolean => value === undefined && !isPlace(field);

/** Returns the latest new setup of the device that the user knew of. Undefined if there was none. */
const findLatestSetup = (change: Change): Change | undefined =>
  change.isNewSetup ? change : [...change.knownChanges].findLast(({ isNewSetup }) => isNewSetup);

/** Whether a change wins against another one if neither user knew of the other's. */
function isLater(field: string, change: Change, other: Change): boolean {
  if (isRemoval(field, other) || other.knownChanges.has(change)) return false;
  const [setUp, otherSetUp] = [change, other].map(findLatestSetup);
  if (setUp !== otherSetUp)
    return (setUp?.from ?? Number.NEGATIVE_INFINITY) - (otherSetUp?.until ?? 0) > MAX_TIME_DIFFERENCE_MS;
  // Taking a device out of its room doesn't affect the room that somebody else has moved it to.
  const isRemovalFromRoom = isRoomOf(field) && change.value === undefined;
  return !isRemovalFromRoom && change.from - other.until > MAX_TIME_DIFFERENCE_MS;
}

/** Records what users have changed in a home, and what their phones have shown them. */
export class HomeHistory {
  /** What happened, line by line. */
  readonly log: string[] = [];
  /** Changes that a user saw being undone, although nobody had changed the same field since. */
  readonly flickers: string[] = [];

  readonly #initial: Facts;
  readonly #startedAt = Date.now();
  /** The changes of each field, the latest last. */
  readonly #changes = new Map<string, Change[]>();
  readonly #shown = new Map<string, Facts>();
  /** The changes of each field that each phone has shown, the latest last. */
  readonly #seen = new Map<string, Change[]>();
  #actingUser = '';

  constructor(initial: Facts) {
    this.#initial = initial;
  }

  addToLog(what: string): void {
    this.log.push(`${String(Date.now() - this.#startedAt).padStart(7)} ${what}`);
  }

  /** Runs a task. Everything that changes on the phone in the meantime counts as a change by its user. */
  runAsUser(user: string, task: () => void): void {
    this.#actingUser = user;
    task();
    this.#actingUser = '';
  }

  /**
   * Records a change that the phone shows only once the cloud has saved it. Returns a function to call if the user sees
   * an error. It is then unknown whether the cloud has saved the change.
   */
  expectChange(user: string, field: string, value: string | undefined): () => void {
    const knownChanges = this.#getKnownChanges(user, field);
    const times = { from: Date.now(), until: Number.POSITIVE_INFINITY };
    const change: Change = {
      user,
      value,
      knownChanges,
      ...times,
      isNewSetup: false,
      isUncertain: true,
      isPending: true,
    };
    this.#changesOf(field).push(change);
    this.addToLog(`${user} ${field}: ${value}, if the cloud accepts it`);
    return () => {
      this.addToLog(`${user} sees an error for it`);
      Object.assign(change, { isUncertain: true, isPending: false, until: Date.now() });
    };
  }

  /** Has to be called whenever a phone shows something different. */
  recordView(user: string, facts: Facts): void {
    const before = this.#shown.get(user);
    this.#shown.set(user, facts);
    if (!before) return;
    const changed = findChangedFields(before, facts);
    for (const field of changed) {
      const [old, now] = [before, facts].map((each) => getCurrentValue(facts, field, each.get(field)));
      const isNewSetup = field.startsWith('devices/') && changed.includes(field.replace(/ name$/, ' key'));
      if (old !== now) this.#recordChange(user, field, old, now, isNewSetup);
    }
  }

  #changesOf(field: string): Change[] {
    const changes = this.#changes.get(field) ?? [];
    this.#changes.set(field, changes);
    return changes;
  }

  #getKnownChanges(user: string, field: string): ReadonlySet<Change> {
    const seen = this.#seen.get(`${user} ${field}`) ?? [];
    return new Set(seen.flatMap((change) => [...change.knownChanges, change]));
  }

  #recordChange(
    user: string,
    field: string,
    old: string | undefined,
    value: string | undefined,
    isNewSetup: boolean,
  ): void {
    const key = `${user} ${field}`;
    const changes = this.#changesOf(field);
    const seen = this.#seen.get(key) ?? [];
    this.#seen.set(key, seen);
    const pending = changes.find(
      (change) => change.isPending && change.user === user && change.value === value,
    );
    const isOwn = this.#actingUser === user || pending !== undefined;
    this.addToLog(`${user} ${field}: ${old} ${isOwn ? '->' : '=>'} ${value}`);
    if (isOwn) {
      const until = Date.now();
      const made = { user, value, knownChanges: this.#getKnownChanges(user, field), from: until, isNewSetup };
      const change: Change = Object.assign(pending ?? made, { until, isUncertain: false, isPending: false });
      if (!pending) changes.push(change);
      seen.push(change);
      return;
    }
    const own = seen.at(-1);
    const isOthers = changes.some(
      (change) => change.value === value && change !== own && !own?.knownChanges.has(change),
    );
    if (own?.user === user && own.value === old && !isOthers)
      this.flickers.push(`${user} sees ${field} change back from ${old} to ${value}`);
    const received = changes.findLast((change) => change.value === value);
    if (received) seen.push(received);
  }

  /**
   * Returns the fields whose final value is wrong. If a user knew of a change and made another one, the newer change is
   * right. If two users didn't know of each other's changes, the later one in cloud time is right, but a removed record
   * stays removed.
   */
  findFaults(facts: Facts): string[] {
    return [...new Set([...this.#initial.keys(), ...facts.keys(), ...this.#changes.keys()])].flatMap(
      (field) => {
        const changes = this.#changes.get(field) ?? [];
        const sure = changes.filter(({ isUncertain }) => !isUncertain);
        const last = changes.filter(
          (change) => !sure.some((other) => other.knownChanges.has(change) || isLater(field, other, change)),
        );
        const isGone = last.some((change) => !change.isUncertain && isRemoval(field, change));
        const right = isGone ? [undefined] : last.map(({ value }) => getCurrentValue(facts, field, value));
        if (sure.length === 0) right.push(getCurrentValue(facts, field, this.#initial.get(field)));
        return right.includes(facts.get(field))
          ? []
          : [`${field} is ${facts.get(field)} instead of ${right.join(' or ')}`];
      },
    );
  }
}
