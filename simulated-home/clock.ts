interface Alarm {
  at: number;
  ring: () => void;
}

const MINUTE = 60_000;
/** Timers stand still while the machine sleeps: only the clock tells on waking what is due. */
const LONGEST_WAIT = 1_000;
/** So much is made up for at most: the machine's clock may also have been set ahead by years. */
const LONGEST_SLEEP = 7 * 24 * 60 * MINUTE;

/**
 * The time of the home. It runs with the real time and can be moved on; alarms on the way
 * ring in their order, each at its own moment.
 */
export class HomeClock {
  #ahead = 0;
  #alarms = new Set<Alarm>();
  #timer: NodeJS.Timeout | undefined;
  #moment: number | null = null;
  #isMovedOn = false;
  readonly #standsStill: boolean;

  /** While a home stands still, nothing in it changes by itself unless its time is moved on. */
  constructor({ standsStill = false }: { standsStill?: boolean } = {}) {
    this.#standsStill = standsStill;
  }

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

  /** Rings at each full minute for whatever changes by itself; the answer ends it. */
  everyMinute(ring: (minutes: number) => void): () => void {
    let cancel = () => {};
    const wait = () => {
      const minutes = Math.floor(this.now() / MINUTE) + 1;
      cancel = this.at(minutes * MINUTE, () => {
        wait();
        if (this.#isMovedOn || !this.#standsStill) ring(minutes);
      });
    };
    wait();
    return () => cancel();
  }

  advance(milliseconds: number): void {
    this.#isMovedOn = true;
    this.#runUntil(this.now() + milliseconds);
    this.#isMovedOn = false;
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
      this.#moment = Math.max(next.at, this.now() - LONGEST_SLEEP);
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
