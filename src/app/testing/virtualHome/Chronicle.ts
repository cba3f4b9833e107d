import { differing, type Facts, ROOM_OF } from '../Ledger';

interface Deed {
  who: string;
  /** Nothing for what was removed. */
  value: string | undefined;
  /** What had been done to the same thing as far as he could know when he began. */
  known: ReadonlySet<Deed>;
  /** The cloud may have taken it. */
  isOpen: boolean;
  /** He has yet to hear. */
  isAwaited?: boolean;
}

/** A device goes out of the room that somebody removes, also if he did not know that it was there. */
const left = (thing: string, room: string | undefined, facts: Facts): string | undefined =>
  thing.startsWith(ROOM_OF) && !facts.has(`rooms/${room} name`) ? undefined : room;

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
  /** By phone and thing, the latest deed that it has shown. */
  readonly #seen = new Map<string, Deed>();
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
    const deed: Deed = { who, value, known: this.#knownBy(who, thing), isOpen: true, isAwaited: true };
    this.#deedsTo(thing).push(deed);
    this.tell(`${who} ${thing}: ${value}, if the cloud takes it`);
    return () => {
      this.tell(`${who} hears that it failed`);
      Object.assign(deed, { isOpen: true, isAwaited: false });
    };
  }

  /** To be called whenever a phone shows something else. */
  look(who: string, facts: Facts): void {
    const before = this.#shown.get(who);
    this.#shown.set(who, facts);
    if (!before) return;
    for (const thing of differing(before, facts))
      this.#note(who, thing, left(thing, before.get(thing), facts), facts.get(thing));
  }

  #deedsTo(thing: string): Deed[] {
    const deeds = this.#deeds.get(thing) ?? [];
    this.#deeds.set(thing, deeds);
    return deeds;
  }

  #knownBy(who: string, thing: string): ReadonlySet<Deed> {
    const seen = this.#seen.get(`${who} ${thing}`);
    return new Set(seen ? [...seen.known, seen] : []);
  }

  #note(who: string, thing: string, old: string | undefined, value: string | undefined): void {
    const key = `${who} ${thing}`;
    const deeds = this.#deedsTo(thing);
    const awaited = deeds.find((deed) => deed.isAwaited && deed.who === who && deed.value === value);
    const isOwn = this.#acting === who || awaited !== undefined;
    this.tell(`${who} ${thing}: ${old} ${isOwn ? '->' : '=>'} ${value}`);
    if (isOwn) {
      const deed = awaited ?? { who, value, known: this.#knownBy(who, thing), isOpen: false };
      Object.assign(deed, { isOpen: false, isAwaited: false });
      if (!awaited) deeds.push(deed);
      this.#seen.set(key, deed);
      return;
    }
    const own = this.#seen.get(key);
    const isOthers = deeds.some((deed) => deed.value === value && deed !== own && !own?.known.has(deed));
    if (own?.who === who && own.value === old && !isOthers)
      this.flickers.push(`${who} sees ${thing} ${value} again, after ${old}`);
    const heard = deeds.findLast((deed) => deed.value === value);
    if (heard) this.#seen.set(key, heard);
  }

  /**
   * What is wrong with a home after all that. Whoever knew of a change and made another one is right; of two who
   * didn't know of each other either may be, but what somebody has removed stays away.
   */
  findFaults(facts: Facts): string[] {
    return [...new Set([...this.#first.keys(), ...facts.keys(), ...this.#deeds.keys()])].flatMap((thing) => {
      const deeds = this.#deeds.get(thing) ?? [];
      const sure = deeds.filter(({ isOpen }) => !isOpen);
      const last = deeds.filter((deed) => !sure.some(({ known }) => known.has(deed)));
      const isGone =
        !thing.startsWith(ROOM_OF) && last.some(({ value, isOpen }) => !isOpen && value === undefined);
      const right = isGone ? [undefined] : last.map(({ value }) => left(thing, value, facts));
      if (sure.length === 0) right.push(left(thing, this.#first.get(thing), facts));
      return right.includes(facts.get(thing))
        ? []
        : [`${thing} is ${facts.get(thing)}, and not ${right.join(' or ')}`];
    });
  }
}
