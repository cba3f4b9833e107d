import type { UnknownAction } from '@reduxjs/toolkit';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { HomeClock } from '#/core/cloudTime';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2027, 0) }));
afterEach(() => void vi.useRealTimers());

const loadApp = async () => ({
  ...(await import('#/core/cloudTime')),
  ...(await import('#/core/account/accountSlice')),
  ...(await import('#/core/store/testing/createTestStore')),
  ...(await import('./restoreState')),
});
type App = Awaited<ReturnType<typeof loadApp>>;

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

/** Simulates a phone whose clock may be wrong, and which gets the time from the cloud. */
class Phone {
  /** By how many milliseconds the phone's clock is ahead. */
  #ahead = 0;
  #app!: App;
  #store!: ReturnType<typeof openStore>;
  /** How often the phone has stored the error of its clock. */
  writes = 0;

  /** Opens the app with the state that an earlier run has stored. */
  async open(stored?: object): Promise<void> {
    vi.resetModules();
    this.#app = await loadApp();
    this.#store = openStore(this.#app, stored, () => this.writes++);
  }

  /** Logs out, closes the app, and opens it again later. By then, the phone's clock may have been changed. */
  async reopen(after: number, ahead = this.#ahead): Promise<void> {
    this.#store.dispatch(this.#app.accountActions.logout());
    const stored = JSON.parse(JSON.stringify(this.#store.getState().homeClock));
    this.passTime(after);
    this.setClock(ahead);
    await this.open(stored);
  }

  setClock(ahead: number): void {
    vi.setSystemTime(Date.now() - this.#ahead + ahead);
    this.#ahead = ahead;
  }
  passTime = (time: number) => void vi.setSystemTime(Date.now() + time);

  /**
   * Sends a request, which the cloud answers after half the time. Returns by how many milliseconds the response has
   * changed the cloud time.
   */
  request({ takes = 100, date = '', during = () => {} } = {}): number {
    const requestedAt = Date.now();
    this.passTime(takes / 2);
    const answer = date || new Date(Date.now() - this.#ahead).toUTCString();
    during();
    this.passTime(takes / 2);
    const before = this.time();
    this.#app.updateCloudTime(answer, requestedAt);
    return this.time() - before;
  }

  time = () => this.#app.cloudTime();
  /** By how many milliseconds the phone's cloud time is ahead of the real one. */
  error = () => this.time() - (Date.now() - this.#ahead);
}

it.each<[string, (phone: Phone) => unknown, number?]>([
  ['that has never reached the cloud, and uses its own clock', (phone) => phone.setClock(HOUR), HOUR],
  [
    'whose clock is ahead',
    (phone) => {
      phone.setClock(2 * HOUR);
      phone.request();
    },
  ],
  [
    'whose clock is behind, with a slow cloud',
    (phone) => {
      phone.setClock(-10 * MINUTE);
      phone.request();
      phone.request({ takes: 30_000 });
    },
  ],
  [
    'whose clock is set forward after a response, with the next response',
    (phone) => {
      phone.request();
      phone.setClock(10 * MINUTE);
      phone.request();
    },
  ],
  [
    'whose clock is corrected while offline, even once it reaches its former time again',
    (phone) => {
      phone.setClock(2 * HOUR);
      phone.request();
      phone.setClock(0);
      phone.time();
      phone.passTime(3 * HOUR);
    },
  ],
  [
    'whose clock is corrected during a long request, with the next response',
    (phone) => {
      phone.setClock(2 * HOUR);
      phone.request();
      for (let times = 0; times < 2; times++)
        phone.request({ takes: MINUTE, during: () => phone.setClock(0) });
    },
  ],
  [
    'that sleeps during a request',
    (phone) => {
      phone.setClock(2 * HOUR);
      phone.request();
      phone.request({ during: () => phone.passTime(8 * HOUR) });
    },
  ],
  [
    'that is opened offline after a logout',
    async (phone) => {
      phone.setClock(2 * HOUR);
      phone.request();
      await phone.reopen(24 * HOUR);
    },
  ],
  [
    'whose clock was corrected while the app was closed',
    async (phone) => {
      phone.setClock(2 * HOUR);
      for (let minutes = 0; minutes < 300; minutes++) {
        phone.request();
        phone.passTime(MINUTE);
      }
      await phone.reopen(HOUR, 0);
      await phone.reopen(24 * HOUR);
    },
  ],
  [
    'that gets responses with an invalid or impossible time',
    (phone) => {
      phone.setClock(2 * HOUR);
      phone.request();
      for (const date of ['soon', 'Fri, 01 Jan 2100 00:00:00 GMT']) phone.request({ date });
    },
  ],
])('finds the cloud time on a phone %s', async (_, act, error = 0) => {
  const phone = new Phone();
  await phone.open();
  await act(phone);
  expect(Math.abs(phone.error() - error)).toBeLessThanOrEqual(1000);
});

it('a correct clock is never adjusted, and nothing is stored for it', async () => {
  const phone = new Phone();
  await phone.open();
  for (let takes = 0; takes < 5000; takes += 130) {
    phone.request({ takes });
    expect(phone.error()).toBe(0);
  }
  expect(phone.writes).toBe(0);
});

it('responses never turn the time back, and a wrong clock is stored at most once a minute', async () => {
  const phone = new Phone();
  await phone.open();
  phone.setClock(2 * HOUR);
  phone.request();
  for (let times = 0; times < 200; times++) expect(phone.request({ takes: 370 })).toBeGreaterThanOrEqual(0);
  expect(phone.writes).toBeLessThanOrEqual(3);
});
