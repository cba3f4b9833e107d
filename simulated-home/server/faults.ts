import type { Wording } from './wording.ts';

/** A wish for one kind of call: answer late, in other words, with another status, or not at all. */
export interface Fault extends Wording {
  /** The call it concerns, as the journal names it; a "*" stands for any text. */
  what: string;
  /** Milliseconds to wait before the answer. */
  delay?: number;
  /** The answer's HTTP status; without one the call is carried out as usual. */
  status?: number;
  body?: unknown;
  /** A page that says so takes the place of the answer, as of a gateway or a hotel's login; the call isn't carried out. */
  page?: string;
  /** No answer at all; the connection stays. */
  silent?: boolean;
  /** What a phone publishes comes back to itself, too. */
  echo?: boolean;
  /** So many milliseconds later the phones that hear what one publishes hear it once more. */
  again?: number;
  /** The answer tells how things were so many milliseconds ago: reads are behind writes. */
  behind?: number;
  /** How many calls it meets; without a number, all of them. */
  times?: number;
}

/** The faults that a device or the cloud has been asked to show. */
export class Faults {
  #faults: Fault[] = [];
  #whole: Faults | undefined;
  #frozen: { promise: Promise<void>; thaw: () => void } | null = null;

  /** What befalls the whole befalls this part of it as well. */
  constructor(whole?: Faults) {
    this.#whole = whole;
  }

  add(fault: Fault): void {
    this.#faults.push({ ...fault });
  }

  clear(): void {
    this.#faults = [];
  }

  /** Frozen: connections stay open, and nothing is answered until `thaw`. */
  freeze(): void {
    if (this.#frozen) return;
    let thaw = () => {};
    const promise = new Promise<void>((resolve) => {
      thaw = resolve;
    });
    this.#frozen = { promise, thaw };
  }

  thaw(): void {
    this.#frozen?.thaw();
    this.#frozen = null;
  }

  get isFrozen(): boolean {
    return this.#frozen !== null || !!this.#whole?.isFrozen;
  }

  /** Waits as long as asked for this call and says what else to do with it. */
  async meet(what: string): Promise<Fault | null> {
    const fault = this.#faults.find((candidate) => matches(candidate.what, what)) ?? null;
    if (fault?.times !== undefined && --fault.times <= 0) {
      this.#faults = this.#faults.filter((other) => other !== fault);
    }
    if (fault?.delay) await new Promise((resolve) => setTimeout(resolve, fault.delay));
    if (this.#frozen) await this.#frozen.promise;
    return fault ?? (await this.#whole?.meet(what)) ?? null;
  }
}

function matches(pattern: string, what: string): boolean {
  const parts = pattern.split('*').map((part) => part.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'));
  return new RegExp(`^${parts.join('.*')}$`).test(what);
}
