import { AsyncLocalStorage } from 'node:async_hooks';
import { vi } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';

/** What time is to a phone. */
export interface PhoneTime {
  /** By how many milliseconds its clock is ahead. */
  ahead: number;
  /** Nothing of a closed app runs on. */
  isOpen: boolean;
}

/** Whose code runs at the moment; nobody's is the cloud's and the test's own. */
const owner = new AsyncLocalStorage<PhoneTime | undefined>();

export const runFor = <T>(phone: PhoneTime | undefined, task: () => T): T => owner.run(phone, task);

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
      const phone = owner.getStore();
      return plan(() => (phone?.isOpen ?? true) && owner.run(phone, task, ...given), milliseconds);
    };
  Object.assign(globalThis, { setTimeout: ofPhones(wait), setInterval: ofPhones(repeat) });
  date.now = () => now() + (owner.getStore()?.ahead ?? 0);
  const random = vi.spyOn(Math, 'random').mockImplementation(createRandom(seed));
  return () => {
    random.mockRestore();
    vi.clearAllTimers();
    vi.useRealTimers();
  };
}

export const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
