import { differing, type Facts, isPlace, isRoomOf } from '../Ledger';
import { APART_MS, asOfNow } from './sharedHome';

interface Deed {
  who: string;
  /** Nothing for what was removed. */
  value: string | undefined;
  /** What had been done to the same thing as far as he could know when he began. */
  known: ReadonlySet<Deed>;
  /** By the home's time, when he began, and when it was done. */
  from: number;
  until: number;
  /** Somebody has set up a device again: what others do to the former one is nothing to it. */
  isAnew: boolean;
  /** The cloud may have taken it. */
  isOpen: boolean;
  /** He has yet to hear. */
  isAwaited?: boolean;
}

const isRemoval = (thing: string, { value }: Deed): boolean => value === undefined && !isPlace(thing);

/** The set-up of the device to which it was done. */
const findSetUp = (deed: Deed): Deed | undefined =>
  deed.isAnew ? deed : [...deed.known].findLast(({ isAnew }) => isAnew);

/** Whether a deed holds against another one, if neither user has heard of the other's. */
function isLater(thing: string, deed: Deed, other: Deed): boolean {
  if (isRemoval(thing, other) || other.known.has(deed)) return false;
  const [setUp, otherSetUp] = [deed, other].map(findSetUp);
  if (setUp !== otherSetUp)
    return (setUp?.from ?? Number.NEGATIVE_INFINITY) - (otherSetUp?.until ?? 0) > APART_MS;
  // Whoever takes a device out of its room says nothing of the one that it was moved to.
  const isOut = isRoomOf(thing) && deed.value === undefined;
  return !isOut && deed.from - other.until > APART_MS;
}

/** What users have changed in a home, and what their phones have shown them of it. */
export class Chronicle {
  /** What happened, line by line. */
  readonly log: string[] = [];
  /** What a user had changed, and then saw going back although nobody had done anything to it since. */
  readonly flickers: string[] = [];

  readonly #first: Facts;
  readonly #begin = Date.now();
  /** By thing, the latest last. */
  readonly #deeds = new Map<string, Deed[]>();
  readonly #shown = new Map<string, Facts>();
  /** By phone and thing, the deeds that it has shown, the latest last. */
  readonly #seen = new Map<string, Deed[]>();
  #acting = '';

  constructor(first: Facts) {
    this.#first = first;
  }

  tell(what: string): void {
    this.log.push(`${String(Date.now() - this.#begin).padStart(7)} ${what}`);
  }

  /** What a phone shows from now on is its user's deed until `task` has ended. */
  watch(who: string, task: () => void): void {
    this.#acting = who;
    task();
    this.#acting = '';
  }

  /**
   * A phone asks the cloud to make that of a thing, and shows it once that has taken it. Answers what to do if the
   * user hears that it has failed: then nobody knows.
   */
  expect(who: string, thing: string, value: string | undefined): () => void {
    const known = this.#knownBy(who, thing);
    const times = { from: Date.now(), until: Number.POSITIVE_INFINITY };
    const deed: Deed = { who, value, known, ...times, isAnew: false, isOpen: true, isAwaited: true };
    this.#deedsTo(thing).push(deed);
    this.tell(`${who} ${thing}: ${value}, if the cloud takes it`);
    return () => {
      this.tell(`${who} hears that it failed`);
      Object.assign(deed, { isOpen: true, isAwaited: false, until: Date.now() });
    };
  }

  /** To be called whenever a phone shows something else. */
  look(who: string, facts: Facts): void {
    const before = this.#shown.get(who);
    this.#shown.set(who, facts);
    if (!before) return;
    const changed = differing(before, facts);
    for (const thing of changed) {
      const [old, now] = [before, facts].map((each) => asOfNow(facts, thing, each.get(thing)));
      const isAnew = thing.startsWith('devices/') && changed.includes(thing.replace(/ name$/, ' key'));
      if (old !== now) this.#note(who, thing, old, now, isAnew);
    }
  }

  #deedsTo(thing: string): Deed[] {
    const deeds = this.#deeds.get(thing) ?? [];
    this.#deeds.set(thing, deeds);
    return deeds;
  }

  #knownBy(who: string, thing: string): ReadonlySet<Deed> {
    const seen = this.#seen.get(`${who} ${thing}`) ?? [];
    return new Set(seen.flatMap((deed) => [...deed.known, deed]));
  }

  #note(
    who: string,
    thing: string,
    old: string | undefined,
    value: string | undefined,
    isAnew: boolean,
  ): void {
    const key = `${who} ${thing}`;
    const deeds = this.#deedsTo(thing);
    const seen = this.#seen.get(key) ?? [];
    this.#seen.set(key, seen);
    const awaited = deeds.find((deed) => deed.isAwaited && deed.who === who && deed.value === value);
    const isOwn = this.#acting === who || awaited !== undefined;
    this.tell(`${who} ${thing}: ${old} ${isOwn ? '->' : '=>'} ${value}`);
    if (isOwn) {
      const until = Date.now();
      const made = { who, value, known: this.#knownBy(who, thing), from: until, isAnew };
      const deed: Deed = Object.assign(awaited ?? made, { until, isOpen: false, isAwaited: false });
      if (!awaited) deeds.push(deed);
      seen.push(deed);
      return;
    }
    const own = seen.at(-1);
    const isOthers = deeds.some((deed) => deed.value === value && deed !== own && !own?.known.has(deed));
    if (own?.who === who && own.value === old && !isOthers)
      this.flickers.push(`${who} sees ${thing} ${value} again, after ${old}`);
    const heard = deeds.findLast((deed) => deed.value === value);
    if (heard) seen.push(heard);
  }

  /**
   * What is wrong with a home after all that. Whoever knew of a change and made another one is right; of two who
   * didn't know of each other, the later one by the home's time, but what somebody has removed stays away.
   */
  findFaults(facts: Facts): string[] {
    return [...new Set([...this.#first.keys(), ...facts.keys(), ...this.#deeds.keys()])].flatMap((thing) => {
      const deeds = this.#deeds.get(thing) ?? [];
      const sure = deeds.filter(({ isOpen }) => !isOpen);
      const last = deeds.filter(
        (deed) => !sure.some((other) => other.known.has(deed) || isLater(thing, other, deed)),
      );
      const isGone = last.some((deed) => !deed.isOpen && isRemoval(thing, deed));
      const right = isGone ? [undefined] : last.map(({ value }) => asOfNow(facts, thing, value));
      if (sure.length === 0) right.push(asOfNow(facts, thing, this.#first.get(thing)));
      return right.includes(facts.get(thing))
        ? []
        : [`${thing} is ${facts.get(thing)}, and not ${right.join(' or ')}`];
    });
  }
}
