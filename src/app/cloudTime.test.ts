import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { PhoneWithClock } from './testing/PhoneWithClock';

/*
 * Phones share times, such as the end of a timer. They use the cloud's time for that, because their own clocks may be
 * wrong. Each response of the cloud contains its time in whole seconds.
 */

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;

let phone: PhoneWithClock;
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2027, 0) });
  phone = new PhoneWithClock();
  await phone.open();
});
afterEach(() => void vi.useRealTimers());

it('a phone uses its own clock until it has reached the cloud', () => {
  phone.setClock({ ahead: HOUR });

  expect(phone.cloudTimeError()).toBeCloseTo(HOUR);
});

describe('a phone knows the cloud’s time to the second', () => {
  const expectRightTime = () => expect(Math.abs(phone.cloudTimeError())).toBeLessThanOrEqual(SECOND);

  it('if its clock is ahead', () => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();

    expectRightTime();
  });

  it('if its clock is behind, even after a slow response', () => {
    phone.setClock({ ahead: -10 * MINUTE });
    phone.request();
    phone.request({ duration: 30 * SECOND });

    expectRightTime();
  });

  it('if its clock is set forward between two requests', () => {
    phone.request();
    phone.setClock({ ahead: 10 * MINUTE });
    phone.request();

    expectRightTime();
  });

  it('if its clock is set back while it is offline', () => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
    phone.setClock({ ahead: 0 });
    phone.cloudTime(); // the app notices the change when it needs the cloud's time
    phone.passTime(3 * HOUR); // now, the clock is past its former time, and nothing shows the change any more

    expectRightTime();
  });

  it('if its clock is set back during a long request, once the next request has ended', () => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
    phone.request({ duration: MINUTE, meanwhile: () => phone.setClock({ ahead: 0 }) });
    phone.request({ duration: MINUTE });

    expectRightTime();
  });

  it('if it sleeps during a request', () => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
    phone.request({ meanwhile: () => phone.passTime(8 * HOUR) });

    expectRightTime();
  });

  it('if the app is opened offline, a day after a logout', async () => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
    const stored = phone.logOutAndClose();
    phone.passTime(24 * HOUR);
    await phone.open(stored);

    expectRightTime();
  });

  it('if its clock was set back while the app was closed, and the app is then opened twice offline', async () => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.useAppFor(5 * HOUR); // much longer than the clock is set back
    const stored = phone.logOutAndClose();
    phone.passTime(HOUR);
    phone.setClock({ ahead: 0 });

    // The first start detects that the clock was set back, because the last request seems to be in the future. A day
    // later, nothing shows that any more, so the first start must have stored it.
    await phone.open(stored);
    const storedLater = phone.logOutAndClose();
    phone.passTime(24 * HOUR);
    await phone.open(storedLater);

    expectRightTime();
  });

  it.each([
    ['an unreadable date', 'soon'],
    ['a date decades ahead', 'Fri, 01 Jan 2100 00:00:00 GMT'],
  ])('if a response has %s', (_, date) => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
    phone.request({ date });

    expectRightTime();
  });
});

it('a phone never corrects a right clock, and stores nothing for it', () => {
  // The odd step makes the responses arrive at different fractions of a second.
  for (let duration = 0; duration < 5 * SECOND; duration += 130) {
    phone.request({ duration });
    expect(phone.cloudTimeError()).toBe(0);
  }

  expect(phone.writes).toBe(0);
});

describe('if a phone with a wrong clock sends many requests', () => {
  beforeEach(() => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
  });

  it('their responses never turn the time back', () => {
    // `correction` is by how much a response moves the time.
    for (let count = 0; count < 200; count++)
      expect(phone.request({ duration: 370 }).correction).toBeGreaterThanOrEqual(0);
  });

  it('it stores the error of its clock at most once a minute', () => {
    for (let count = 0; count < 200; count++) phone.request({ duration: 370 }); // takes 74 seconds

    expect(phone.writes).toBeLessThanOrEqual(3); // one for the first request, and two for the others
  });
});
