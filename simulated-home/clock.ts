interface Alarm {
  at: number;
  ring: () => void;
}

const LONGEST_WAIT = 2 ** 31 - 1;

/**
 * The time of the home. It runs with the real time and can be moved on; alarms on the way
 * ring in their order, each at its own moment.
 */
export class HomeClock {
  #ahead = 0;
  #alarms = new Set<Alarm>();
  #timer: NodeJS.Timeout | undefined;
  #moment: number | null = null;

  now(): number {
    return this.#moment ?? Date.now() + this.#ahead;
  }

  /** Rings once at the given time; the answer cancels it. */
  at(time: number, ring: () => void): () => void {
    const alarm = { at: time, ring };
    this.#alarms.add(alarm);
    this.#wait();
    return () => {
      this.#alarms.delete(alarm);
    };
  }

  after(milliseconds: number, ring: () => void): () => void {
    return this.at(this.now() + milliseconds, ring);
  }

  advance(milliseconds: number): void {
    this.#runUntil(this.now() + milliseconds);
    this.#ahead += milliseconds;
    this.#wait();
  }

  stop(): void {
    clearTimeout(this.#timer);
    this.#alarms.clear();
  }

  #next(): Alarm | null {
    let next: Alarm | null = null;
    for (const alarm of this.#alarms) if (!next || alarm.at < next.at) next = alarm;
    return next;
  }

  #runUntil(time: number): void {
    for (let next = this.#next(); next && next.at <= time; next = this.#next()) {
      this.#alarms.delete(next);
      this.#moment = Math.max(next.at, this.now());
      try {
        next.ring();
      } finally {
        this.#moment = null;
      }
    }
  }

  #wait(): void {
    clearTimeout(this.#timer);
    const next = this.#next();
    if (!next) return;
    const wait = Math.min(Math.max(next.at - this.now(), 0), LONGEST_WAIT);
    this.#timer = setTimeout(() => {
      this.#runUntil(this.now());
      this.#wait();
    }, wait);
  }
}
