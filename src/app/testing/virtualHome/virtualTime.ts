import { AsyncLocalStorage } from 'node:async_hooks';
import { vi } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';

/** A phone's clock, which may be wrong. */
export interface Clock {
  /** By how many milliseconds. */
  ahead: number;
}

/** An app that runs on a phone, or has run there: nothing of a closed one goes on. */
export interface RunningApp {
  clock: Clock;
  isOpen: boolean;
}

/** Whose code runs at the moment; nobody's is the cloud's and the test's own. */
const owner = new AsyncLocalStorage<RunningApp | undefined>();

export const runFor = <T>(app: RunningApp | undefined, task: () => T): T => owner.run(app, task);

/**
 * Time that passes only when a test lets it, and runs the same again for the same seed. Each phone has a clock
 * of its own. Answers how to end it.
 */
export function startVirtualTime(seed: number): () => void {
  vi.useFakeTimers({
    now: new Date('2027-01-15T08:00:00Z'),
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
  });
  const { setTimeout: wait, setInterval: repeat, Date: date } = globalThis;
  const { now } = date;
  /** What a phone has planned, runs as its own. */
  const ofPhones =
    (plan: typeof wait | typeof repeat) =>
    (task: (...given: unknown[]) => void, milliseconds?: number, ...given: unknown[]) => {
      const app = owner.getStore();
      return plan(() => (app?.isOpen ?? true) && owner.run(app, task, ...given), milliseconds);
    };
  Object.assign(globalThis, { setTimeout: ofPhones(wait), setInterval: ofPhones(repeat) });
  date.now = () => now() + (owner.getStore()?.clock.ahead ?? 0);
  const random = vi.spyOn(Math, 'random').mockImplementation(createRandom(seed));
  return () => {
    random.mockRestore();
    vi.clearAllTimers();
    vi.useRealTimers();
  };
}

export const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
