import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type PhoneWithClock, startPhoneWithFakeClock } from './testing/PhoneWithClock';

/*
 * Phones share times, such as the end of a timer. They use the cloud's time for that, because their own clocks may be
 * wrong. Each response of the cloud contains its time in whole seconds.
 *
 * `cloudTimeError()` is how far the phone's idea of the cloud's time is ahead of the real one.
 */

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;

let phone: PhoneWithClock;
beforeEach(async () => {
  phone = await startPhoneWithFakeClock();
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

  it('if its clock is behind and the latest response was slow', () => {
    phone.setClock({ ahead: -10 * MINUTE });
    phone.request();
    phone.request({ duration: 30 * SECOND }); // when the response arrives, its time is out of date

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
    letAppNoticeClockChange();
    phone.passTime(24 * HOUR); // a day later, the clock no longer shows that it was set back

    expectRightTime();
  });

  // The last two responses are too slow to show the time to the second, so the app must notice the change of its clock.
  it('if its clock is set back during a request', () => {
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

  it('if the app is opened offline twice after its clock was set back', async () => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.useAppFor(5 * HOUR);
    const stored = phone.logOutAndClose();
    phone.passTime(HOUR);
    phone.setClock({ ahead: 0 }); // to a time between the first and the latest request

    // The clock shows a time before the latest request, so the app notices that it was set back.
    await phone.open(stored);
    const storedLater = phone.logOutAndClose();

    // A day later, the clock shows a time after that request. So the app must have stored what it had noticed.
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

/** When the app reads the time, it notices if the phone's clock shows a time before the latest request. */
const letAppNoticeClockChange = () => void phone.cloudTime();
