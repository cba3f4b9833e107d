import type { AnswerFormat } from './answerFormat.ts';

/** A simulated fault for one kind of call. */
export interface Fault extends AnswerFormat {
  /** The affected call, by its name in the journal. "*" matches any text. */
  what: string;
  /** In milliseconds. */
  delay?: number;
  /** The HTTP status to answer with instead of handling the call. */
  status?: number;
  body?: unknown;
  /** The HTML of a page that is returned instead of handling the call, like the login page of a hotel's Wi-Fi. */
  page?: string;
  /** Whether the call gets no answer. The connection stays open. */
  silent?: boolean;
  /** Whether changes that a phone publishes are also sent back to the phone itself. */
  echo?: boolean;
  /** Sends published changes a second time, after this many milliseconds. */
  again?: number;
  /** Answers with the data as it was this many milliseconds ago, as if reads came from an outdated copy. */
  behind?: number;
  /** The number of affected calls. By default, all of them. */
  times?: number;
}

/** The faults that are currently simulated for a device or the cloud. */
export class Faults {
  #faults: Fault[] = [];
  #parent: Faults | undefined;
  #frozen: { promise: Promise<void>; thaw: () => void } | null = null;

  /** Faults of `parent` also apply here. For example, a device's faults also affect its links at home. */
  constructor(parent?: Faults) {
    this.#parent = parent;
  }

  add(fault: Fault): void {
    this.#faults.push({ ...fault });
  }

  clear(): void {
    this.#faults = [];
  }

  /** Stops all answers until `thaw` is called. Connections stay open. */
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
    return this.#frozen !== null || !!this.#parent?.isFrozen;
  }

  /** Applies delays and freezes to a call. Resolves to the fault that the caller has to simulate, or to null. */
  async applyTo(what: string): Promise<Fault | null> {
    const fault = this.#faults.find((candidate) => matches(candidate.what, what)) ?? null;
    if (fault?.times !== undefined && --fault.times <= 0) {
      this.#faults = this.#faults.filter((other) => other !== fault);
    }
    if (fault?.delay) await new Promise((resolve) => setTimeout(resolve, fault.delay));
    if (this.#frozen) await this.#frozen.promise;
    return fault ?? (await this.#parent?.applyTo(what)) ?? null;
  }
}

function matches(pattern: string, what: string): boolean {
  const parts = pattern.split('*').map((part) => part.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'));
  return new RegExp(`^${parts.join('.*')}$`).test(what);
}
