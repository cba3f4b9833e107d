interface Alarm {
  at: number;
  ring: () => void;
}

const MINUTE = 60_000;
/**
 * The longest delay of a timer. Timers pause while the machine sleeps, so the clock has to be checked this often for
 * missed alarms.
 */
const MAX_TIMER_MS = 1_000;
/**
 * How much missed time is replayed minute by minute after the machine has slept. Earlier minutes are skipped, in case
 * the machine's clock is set ahead by years.
 */
const MAX_CATCH_UP_MS = 7 * 24 * 60 * MINUTE;

/**
 * The home's clock. It follows the real time and can be advanced. Alarms in the skipped time still ring in order, and
 * `now` returns each alarm's own time while it rings.
 */
export class HomeClock {
  #offset = 0;
  #alarms = new Set<Alarm>();
  #timer: NodeJS.Timeout | undefined;
  #alarmTime: number | null = null;
  #isAdvancing = false;
  readonly #ticksOnlyWhenAdvanced: boolean;

  /**
   * With `ticksOnlyWhenAdvanced`, `everyMinute` only calls back while the clock is advanced. Tests use this to keep
   * batteries, filters and air unchanged.
   */
  constructor({ ticksOnlyWhenAdvanced = false }: { ticksOnlyWhenAdvanced?: boolean } = {}) {
    this.#ticksOnlyWhenAdvanced = ticksOnlyWhenAdvanced;
  }

  now(): number {
    return this.#alarmTime ?? Date.now() + this.#offset;
  }

  /** Calls `ring` once at the given time. Returns a function that cancels the alarm. */
  at(time: number, ring: () => void): () => void {
    const alarm = { at: time, ring };
    this.#alarms.add(alarm);
    this.#setTimer();
    return () => {
      this.#alarms.delete(alarm);
    };
  }

  after(milliseconds: number, ring: () => void): () => void {
    return this.at(this.now() + milliseconds, ring);
  }

  /** Calls `ring` at each full minute, with the minutes since the epoch. Returns a function that stops the calls. */
  everyMinute(ring: (minutes: number) => void): () => void {
    let cancel = () => {};
    const wait = () => {
      const minutes = Math.floor(this.now() / MINUTE) + 1;
      cancel = this.at(minutes * MINUTE, () => {
        wait();
        if (this.#isAdvancing || !this.#ticksOnlyWhenAdvanced) ring(minutes);
      });
    };
    wait();
    return () => cancel();
  }

  advance(milliseconds: number): void {
    this.#isAdvancing = true;
    this.#runUntil(this.now() + milliseconds);
    this.#isAdvancing = false;
    this.#offset += milliseconds;
    this.#setTimer();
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
      this.#alarmTime = Math.max(next.at, this.now() - MAX_CATCH_UP_MS);
      try {
        next.ring();
      } finally {
        this.#alarmTime = null;
      }
    }
  }

  #setTimer(): void {
    clearTimeout(this.#timer);
    const next = this.#next();
    if (!next) return;
    const wait = Math.min(Math.max(next.at - this.now(), 0), MAX_TIMER_MS);
    this.#timer = setTimeout(() => {
      this.#runUntil(this.now());
      this.#setTimer();
    }, wait);
  }
}
