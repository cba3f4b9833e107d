import { differing, type Facts, ROOM_OF } from '../Ledger';

interface Deed {
  who: string;
  /** Nothing for what was removed. */
  value: string | undefined;
  /** He had seen what was done to the same thing before. */
  knew: boolean;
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
  /** By phone and thing, how many deeds had been done to it when it changed there last. */
  readonly #seen = new Map<string, number>();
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

  /** To be called whenever a phone shows something else. */
  look(who: string, facts: Facts): void {
    const before = this.#shown.get(who);
    this.#shown.set(who, facts);
    for (const thing of before ? differing(before, facts) : []) {
      const [old, value] = [before!.get(thing), facts.get(thing)];
      const deeds = this.#deeds.get(thing) ?? [];
      this.#deeds.set(thing, deeds);
      const seen = this.#seen.get(`${who} ${thing}`) ?? 0;
      if (this.#acting === who) {
        this.tell(`${who} ${thing}: ${old} -> ${value}`);
        deeds.push({ who, value, knew: seen === deeds.length });
      } else {
        this.tell(`${who} ${thing}: ${old} => ${value}`);
        const own = deeds[seen - 1];
        const isOthers = deeds.some((deed, index) => deed.value === value && (index >= seen || !own?.knew));
        if (own?.who === who && own.value === old && !isOthers)
          this.flickers.push(`${who} sees ${thing} ${value} again, after ${old}`);
        if (deeds.at(-1)?.value !== value) continue;
      }
      this.#seen.set(`${who} ${thing}`, deeds.length);
    }
  }

  /** What is wrong with a home after all that: who knew what he changed is right, and what was removed stays away. */
  findFaults(facts: Facts): string[] {
    return [...new Set([...this.#first.keys(), ...facts.keys(), ...this.#deeds.keys()])].flatMap((thing) => {
      const isRoom = thing.startsWith(ROOM_OF);
      /** A device goes out of the room that somebody removes, also if he did not know that it was there. */
      const left = (value: string | undefined) =>
        isRoom && !facts.has(`rooms/${value} name`) ? undefined : value;
      const deeds = this.#deeds.get(thing) ?? [];
      const last = deeds.findLastIndex(({ knew }) => knew);
      const values = deeds.slice(Math.max(0, last)).map(({ value }) => left(value));
      if (deeds.length === 0) values.push(left(this.#first.get(thing)));
      const isGone = !isRoom && values.includes(undefined);
      const isRight = isGone ? !facts.has(thing) : values.includes(facts.get(thing));
      return isRight
        ? []
        : `${thing} is ${facts.get(thing)}, and not ${isGone ? undefined : values.join(' or ')}`;
    });
  }
}
