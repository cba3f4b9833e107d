import type { UnknownAction } from '@reduxjs/toolkit';
import { vi } from 'vitest';
import type { HomeClock } from '#/core/cloudTime';

/** Imports the app's modules. They hold the app's state, so each start of the app needs new ones. */
const loadApp = async () => ({
  ...(await import('#/core/cloudTime')),
  ...(await import('#/core/account/accountSlice')),
  ...(await import('#/core/store/testing/createTestStore')),
  ...(await import('../restoreState')),
});
type App = Awaited<ReturnType<typeof loadApp>>;

/**
 * Simulates a phone whose clock may be wrong, and which gets the time from the cloud. The faked `Date` is the phone's
 * clock. All times are in milliseconds.
 */
export class PhoneWithClock {
  #clockIsAhead = 0;
  #app!: App;
  #store!: ReturnType<typeof openStore>;
  /** How often the phone has stored the error of its clock. */
  storedCorrections = 0;

  /** Opens the app with the state that an earlier run has stored. */
  async open(stored?: object): Promise<void> {
    vi.resetModules();
    this.#app = await loadApp();
    this.#store = openStore(this.#app, stored, () => this.storedCorrections++);
  }

  logOut(): void {
    this.#store.dispatch(this.#app.accountActions.logout());
  }

  /** Returns what the app has stored. */
  close(): object {
    return JSON.parse(JSON.stringify(this.#store.getState().homeClock));
  }

  /** Sets the phone's clock. It is then ahead of the cloud's clock by this time, or behind if the time is negative. */
  setClock({ ahead }: { ahead: number }): void {
    vi.setSystemTime(Date.now() - this.#clockIsAhead + ahead);
    this.#clockIsAhead = ahead;
  }

  passTime(time: number): void {
    vi.setSystemTime(Date.now() + time);
  }

  /** Sends a request every minute. */
  useAppFor(time: number): void {
    for (let minutes = 0; minutes < time / 60_000; minutes++) {
      this.request();
      this.passTime(60_000);
    }
  }

  /**
   * Sends a request, which the cloud answers after half of the duration. Returns by how much the response has moved the
   * phone's idea of the cloud time forward. The number is negative if the response has turned the time back.
   *
   * @param date The date in the response. By default, the cloud's time.
   * @param meanwhile Called when the cloud has answered, before the response arrives.
   */
  request({ duration = 100, date = '', meanwhile = () => {} } = {}): { timeJump: number } {
    const requestedAt = Date.now();
    this.passTime(duration / 2);
    const answer = date || new Date(Date.now() - this.#clockIsAhead).toUTCString();
    meanwhile();
    this.passTime(duration / 2);
    const before = this.cloudTime();
    this.#app.updateCloudTime(answer, requestedAt);
    return { timeJump: this.cloudTime() - before };
  }

  /** The cloud's time, as far as the phone knows it. */
  cloudTime(): number {
    return this.#app.cloudTime();
  }

  /** By how much the phone's idea of the cloud time is ahead of the real one. */
  cloudTimeError(): number {
    return this.cloudTime() - (Date.now() - this.#clockIsAhead);
  }
}

/** Fakes `Date`, and opens the app on a phone whose clock is right. Call `vi.useRealTimers()` after the test. */
export async function startPhoneWithFakeClock(): Promise<PhoneWithClock> {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2027, 0) });
  const phone = new PhoneWithClock();
  await phone.open();
  return phone;
}

/** Creates a store with only the slice for the cloud time. */
function openStore(
  { homeClockSlice, restoreSlice, createTestStore }: App,
  stored: unknown,
  onAction: () => void,
) {
  const { name, reducer, getInitialState } = homeClockSlice;
  const restored = restoreSlice(name, stored, { ...getInitialState() });
  const slice = {
    name,
    reducer: (state: unknown = restored, action: UnknownAction) => reducer(state as HomeClock, action),
  };
  return createTestStore([slice], onAction);
}
