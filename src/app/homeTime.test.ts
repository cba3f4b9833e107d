/*
 * Plays a phone with a right or wrong clock and measures how far the app's idea of the home's time
 * is off. Only Date is faked, and the true time is that clock minus the lead the phone keeps, so a
 * test can change the clock without moving the true time. Cloud answers reach the app through ask,
 * and only serialized state passes from one run to the next.
 */
import type { UnknownAction } from '@reduxjs/toolkit';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { HomeClock } from '#/core/homeTime';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2027, 0) }));
afterEach(() => void vi.useRealTimers());

const loadApp = async () => ({
  ...(await import('#/core/homeTime')),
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
    // Redux asks for the first state with undefined, so the default value makes the store begin
    // with the restored state instead of the slice's own initial one.
    reducer: (state: unknown = restored, action: UnknownAction) => reducer(state as HomeClock, action),
  };
  return createTestStore([slice], onAction);
}

/** A phone by its clock, in a home that has the time of the cloud. */
class Phone {
  /** By how much its clock is ahead. */
  #ahead = 0;
  #app!: App;
  #store!: ReturnType<typeof openStore>;
  /** How often it has stored what it has learned. */
  writes = 0;

  /** Opens the app, with what an earlier run has stored. */
  async open(stored?: object): Promise<void> {
    // Without fresh modules, anything the app keeps in module variables would survive a restart.
    vi.resetModules();
    this.#app = await loadApp();
    this.#store = openStore(this.#app, stored, () => this.writes++);
  }

  /** Its user logs out and closes the app; some time later it is opened again, by a clock that may be another. */
  async reopen(after: number, ahead = this.#ahead): Promise<void> {
    this.#store.dispatch(this.#app.accountActions.logout());
    const stored = JSON.parse(JSON.stringify(this.#store.getState().homeClock));
    this.pass(after);
    this.set(ahead);
    await this.open(stored);
  }

  set(ahead: number): void {
    // Takes off the old lead before adding the new one: from 2 hours ahead to 0, the clock jumps
    // back 2 hours and the true time stays.
    vi.setSystemTime(Date.now() - this.#ahead + ahead);
    this.#ahead = ahead;
  }
  pass = (time: number) => void vi.setSystemTime(Date.now() + time);

  /** The cloud writes its answer in the middle. Answers by how much that has moved the home's time. */
  ask({ takes = 100, date = '', meanwhile = () => {} } = {}): number {
    const askedAt = Date.now();
    this.pass(takes / 2);
    // toUTCString drops the milliseconds, so the answer can be up to 999 ms early.
    const answer = date || new Date(Date.now() - this.#ahead).toUTCString();
    meanwhile();
    this.pass(takes / 2);
    const before = this.time();
    this.#app.learnHomeTime(answer, askedAt);
    return this.time() - before;
  }

  time = () => this.#app.homeTime();
  /** By how much it takes the home's time for later than it is. */
  error = () => this.time() - (Date.now() - this.#ahead);
}

it.each<[string, (phone: Phone) => unknown, number?]>([
  ['that has never heard the cloud goes by its own clock', (phone) => phone.set(HOUR), HOUR],
  [
    'whose clock is ahead',
    (phone) => {
      phone.set(2 * HOUR);
      phone.ask();
    },
  ],
  [
    'whose clock is behind, by a slow cloud',
    (phone) => {
      phone.set(-10 * MINUTE);
      phone.ask();
      phone.ask({ takes: 30_000 });
    },
  ],
  [
    'whose clock is set forward after an answer, at the next one',
    (phone) => {
      phone.ask();
      phone.set(10 * MINUTE);
      phone.ask();
    },
  ],
  [
    'whose clock is set right without the internet, also when it is as late again',
    (phone) => {
      phone.set(2 * HOUR);
      phone.ask();
      phone.set(0);
      phone.time();
      // The clock goes from 2:00 back to 0:00 and on to 3:00. By then it is past its earlier
      // reading, so only the call of time in between meets it while it is visibly behind.
      phone.pass(3 * HOUR);
    },
  ],
  [
    'whose clock is set right during a long request, and before the next one',
    (phone) => {
      phone.set(2 * HOUR);
      phone.ask();
      // In the first round the answer arrives at about 0:01 by the clock, though it was asked for
      // at 2:00, so the request seems to end before it began.
      for (let times = 0; times < 2; times++) phone.ask({ takes: MINUTE, meanwhile: () => phone.set(0) });
    },
  ],
  [
    'that sleeps during a request',
    (phone) => {
      phone.set(2 * HOUR);
      phone.ask();
      phone.ask({ meanwhile: () => phone.pass(8 * HOUR) });
    },
  ],
  [
    'that is opened without the internet, after a logout',
    async (phone) => {
      phone.set(2 * HOUR);
      phone.ask();
      await phone.reopen(24 * HOUR);
    },
  ],
  [
    'whose clock was set right while the app was closed',
    async (phone) => {
      phone.set(2 * HOUR);
      // After five hours of answers the clock shows about 7:00; an hour later, set right, it opens
      // at about 6:00. Had only the first answer at 2:00 been stored, that would look like
      // ordinary passing time.
      for (let minutes = 0; minutes < 300; minutes++) {
        phone.ask();
        phone.pass(MINUTE);
      }
      await phone.reopen(HOUR, 0);
      await phone.reopen(24 * HOUR);
    },
  ],
  [
    'that gets answers without a time, or with an impossible one',
    (phone) => {
      phone.set(2 * HOUR);
      phone.ask();
      for (const date of ['soon', 'Fri, 01 Jan 2100 00:00:00 GMT']) phone.ask({ date });
    },
  ],
])('a phone %s', async (_, live, error = 0) => {
  const phone = new Phone();
  await phone.open();
  await live(phone);
  expect(Math.abs(phone.error() - error)).toBeLessThanOrEqual(1000);
});

it('a right clock is never moved, and nothing is stored for it', async () => {
  const phone = new Phone();
  await phone.open();
  // The answer's date is half the request plus the dropped milliseconds old on arrival, up to
  // about 3.5 seconds here. That must not count as a wrong clock.
  for (let takes = 0; takes < 5000; takes += 130) {
    phone.ask({ takes });
    expect(phone.error()).toBe(0);
  }
  expect(phone.writes).toBe(0);
});

it('answers never turn the time back, and a wrong clock is stored once a minute at most', async () => {
  const phone = new Phone();
  await phone.open();
  phone.set(2 * HOUR);
  phone.ask();
  // Steps of 370 ms cut the dates off at varying fractions of a second, so estimates differ from
  // answer to answer. Altogether they span 74 seconds.
  for (let times = 0; times < 200; times++) expect(phone.ask({ takes: 370 })).toBeGreaterThanOrEqual(0);
  expect(phone.writes).toBeLessThanOrEqual(3);
});
