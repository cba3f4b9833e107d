import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { createStoringPhone, startStore } from './testing/startStore';
import { DAY, HOUR, MINUTE, SECOND } from './testing/virtualHome/virtualTime';

/*
 * Phones share times, such as the end of a timer. They use the cloud's time for that, because a phone's own clock may be
 * wrong. Each response of the cloud contains its time in whole seconds. The app stores how wrong the phone's clock is, for
 * the next start.
 */

/** By how much the phone's clock is ahead of the cloud's. The phone's clock is the faked `Date`. */
let clockAhead = 0;
let app: Awaited<ReturnType<typeof openApp>>;
/** How often the app has stored how wrong the clock is. */
let writes = 0;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2027, 0) });
  clockAhead = 0;
  app = await openApp();
  writes = 0;
});
afterEach(() => void vi.useRealTimers());

function setClock({ ahead }: { ahead: number }): void {
  vi.setSystemTime(Date.now() - clockAhead + ahead);
  clockAhead = ahead;
}

const passTime = (time: number) => vi.setSystemTime(Date.now() + time);

/** Sends a request, which the cloud answers after half of the duration. `meanwhile` is called at that moment. */
function request({ duration = 100, date = '', meanwhile = () => {} } = {}): void {
  const requestedAt = Date.now();
  passTime(duration / 2);
  const answer = date || new Date(Date.now() - clockAhead).toUTCString();
  meanwhile();
  passTime(duration / 2);
  app.updateCloudTime(answer, requestedAt);
}

/** Returns by how much the cloud's time, as the app knows it, is ahead of the real one. */
const getError = () => app.cloudTime() - (Date.now() - clockAhead);

const expectRightTime = () => expect(Math.abs(getError())).toBeLessThanOrEqual(SECOND);

it('the app uses the phone’s clock until it has reached the cloud', () => {
  setClock({ ahead: HOUR });

  expect(getError()).toBe(HOUR);
});

it('the app never corrects a right clock', () => {
  // The odd step makes the responses arrive at different fractions of a second.
  for (let duration = 0; duration < 5 * SECOND; duration += 130) {
    request({ duration });
    expect(getError()).toBe(0);
  }

  expect(writes).toBe(0);
});

describe.each([
  ['behind', -HOUR],
  ['ahead', HOUR],
])('if the phone’s clock is %s, the app knows the cloud’s time', (_, ahead) => {
  it.each([
    ['after a request', {}],
    ['after a slow response, whose time is out of date', { duration: MINUTE }],
    ['after a request during which the phone slept', { meanwhile: () => passTime(8 * HOUR) }],
    ['after a response with an unreadable date', { date: 'soon' }],
    ['after a response with a date decades ahead', { date: 'Fri, 01 Jan 2100 00:00:00 GMT' }],
  ])('%s', (_, nextRequest) => {
    setClock({ ahead });
    request();

    request(nextRequest);

    expectRightTime();
  });
});

describe('if a phone with a wrong clock sends many requests', () => {
  beforeEach(() => {
    setClock({ ahead: 2 * HOUR });
    request();
  });

  // Otherwise, a timer that has just ended would be running again.
  it('the responses never turn the time back', () => {
    for (let count = 0; count < 200; count++) {
      passTime(370);
      const before = app.cloudTime();
      request({ duration: 0 });
      expect(app.cloudTime()).toBeGreaterThanOrEqual(before);
    }
  });

  it('the app stores how wrong the clock is at most once a minute', () => {
    for (let count = 0; count < 200; count++) request({ duration: 370 }); // takes 74 seconds

    expect(writes).toBeLessThanOrEqual(3); // one for the first request, and two for the others
  });
});

describe('if the app knows that the clock is two hours ahead, and the user changes it,', () => {
  beforeEach(() => {
    setClock({ ahead: 2 * HOUR });
    request();
  });

  it('the app gets the right time from the cloud again', () => {
    setClock({ ahead: 3 * HOUR });
    request();

    expectRightTime();
  });

  it('the app trusts a clock that goes back, because the user must have corrected it', () => {
    setClock({ ahead: 0 });
    expectRightTime();

    passTime(DAY);
    expectRightTime();
  });

  it('the app knows the right time even if the user corrects the clock during a request', () => {
    request({ duration: MINUTE, meanwhile: () => setClock({ ahead: 0 }) });

    expectRightTime();
  });

  it('the app notices a correction when it is opened, even if it can’t reach the cloud', async () => {
    for (let minutes = 0; minutes < 5 * 60; minutes++) {
      request();
      passTime(MINUTE);
    }
    const stored = app.getStored();

    setClock({ ahead: 0 });
    app = await openApp(stored);

    expectRightTime();
  });

  it('the app doesn’t forget a correction that it has noticed when it was opened', async () => {
    const stored = app.getStored();
    setClock({ ahead: 0 });
    app = await openApp(stored);

    passTime(DAY);
    app = await openApp(app.getStored());

    expectRightTime();
  });
});

it('after a logout, the app still remembers how wrong the clock is', async () => {
  setClock({ ahead: 2 * HOUR });
  request();
  app.logOut();

  passTime(DAY);
  app = await openApp(app.getStored());

  expectRightTime();
});

/** Opens the app with the part of its state that an earlier run has stored. */
async function openApp(homeClock: object = {}) {
  const phone = createStoringPhone();
  phone.storeState({ homeClock });
  const { store } = await startStore(phone);
  const { cloudTime, updateCloudTime } = await import('#/core/cloudTime');
  store.subscribe(() => writes++);
  return {
    cloudTime,
    updateCloudTime,
    getStored: () => store.getState().homeClock,
    logOut: () => store.dispatch(accountActions.logout()),
  };
}
