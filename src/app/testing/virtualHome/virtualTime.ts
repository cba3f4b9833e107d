import { AsyncLocalStorage } from 'node:async_hooks';
import { vi } from 'vitest';
import { createRandom } from '#/core/testing/createRandom';

/* Periods in milliseconds. */
export const SECOND = 1000;
export const MINUTE = 60 * SECOND;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

/** A phone's clock, which may be wrong. */
export interface Clock {
  /** By how many milliseconds the clock is ahead. */
  ahead: number;
}

/** An app that runs on a phone. Once it is closed, none of its timers run any more. */
export interface RunningApp {
  clock: Clock;
  isOpen: boolean;
}

/** The app whose code is running. Undefined for the code of the cloud and of the test itself. */
const currentApp = new AsyncLocalStorage<RunningApp | undefined>();

export const runAs = <T>(app: RunningApp | undefined, task: () => T): T => currentApp.run(app, task);

/**
 * Replaces timers, the date and random numbers: time passes only in `passTime`, and the same seed gives the same run.
 * Each phone has a clock of its own. Returns a function that restores the real ones.
 */
export function startVirtualTime(seed: number): () => void {
  vi.useFakeTimers({
    now: new Date('2027-01-15T08:00:00Z'),
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
  });
  const { setTimeout: wait, setInterval: repeat, Date: date } = globalThis;
  const { now } = date;
  /** Makes a timer's task run as code of the phone that started the timer. */
  const bindToApp =
    (plan: typeof wait | typeof repeat) =>
    (task: (...given: unknown[]) => void, milliseconds?: number, ...given: unknown[]) => {
      const app = currentApp.getStore();
      return plan(() => (app?.isOpen ?? true) && currentApp.run(app, task, ...given), milliseconds);
    };
  Object.assign(globalThis, { setTimeout: bindToApp(wait), setInterval: bindToApp(repeat) });
  date.now = () => now() + (currentApp.getStore()?.clock.ahead ?? 0);
  const random = vi.spyOn(Math, 'random').mockImplementation(createRandom(seed));
  return () => {
    random.mockRestore();
    vi.clearAllTimers();
    vi.useRealTimers();
  };
}

let isTimePassing = false;

/** Lets time pass. Throws if an earlier period isn't over, because Vitest's clock can't handle both at once. */
export async function passTime(milliseconds: number): Promise<void> {
  if (isTimePassing) throw new Error('Wait for each period before you start the next one');
  isTimePassing = true;
  await vi.advanceTimersByTimeAsync(milliseconds).finally(() => (isTimePassing = false));
}

/** Lets time pass until something has happened. If it doesn't happen within a minute, throws an error with `event`. */
export async function passTimeUntil(hasHappened: () => boolean, event = `${hasHappened}`): Promise<void> {
  for (let step = 0; !hasHappened(); step++) {
    if (step * STEP_MS > MINUTE) throw new Error(`This hasn't happened within a minute: ${event}`);
    await passTime(STEP_MS);
  }
}
const STEP_MS = 10;

/** Lets time pass until the promise is settled, and returns it. */
export async function untilDone<T>(promise: Promise<T>): Promise<T> {
  let isSettled = false;
  const settle = () => {
    isSettled = true;
  };
  promise.then(settle, settle);
  await passTimeUntil(() => isSettled, 'the promise that was given to `untilDone` is settled');
  return promise;
}
