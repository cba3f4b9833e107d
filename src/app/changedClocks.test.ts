import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type PhoneWithClock, startPhoneWithFakeClock } from './testing/PhoneWithClock';

/*
 * The app gets the time from the cloud, and stores by how much the phone's clock differs. If the user sets the clock, this
 * difference is wrong.
 */

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

const AHEAD_AT_FIRST = 2 * HOUR;

let phone: PhoneWithClock;
beforeEach(async () => {
  phone = await startPhoneWithFakeClock();
  phone.setClock({ ahead: AHEAD_AT_FIRST });
  phone.request();
});
afterEach(() => void vi.useRealTimers());

const setClockForwardByAnHour = () => phone.setClock({ ahead: AHEAD_AT_FIRST + HOUR });
const setClockBackByTwoHours = () => phone.setClock({ ahead: AHEAD_AT_FIRST - 2 * HOUR });

function expectAppToKnowCloudTime(): void {
  expect(Math.abs(phone.cloudTimeError())).toBeLessThanOrEqual(SECOND);
}

describe('the app knows the cloud’s time', () => {
  it('after the next request if the clock was set forward', () => {
    setClockForwardByAnHour();
    phone.request();

    expectAppToKnowCloudTime();
  });

  it('at once if the clock was set to a time before the last request', () => {
    setClockBackByTwoHours();

    expectAppToKnowCloudTime();
  });

  it('a day after it has noticed that the clock was set back', () => {
    setClockBackByTwoHours();
    expectAppToKnowCloudTime(); // so the app has noticed it
    phone.passTime(DAY);

    expectAppToKnowCloudTime();
  });

  it('if the clock was set back during a slow request', () => {
    phone.request({ duration: MINUTE, meanwhile: setClockBackByTwoHours });

    expectAppToKnowCloudTime();
  });
});

describe('an app that is opened offline knows the cloud’s time', () => {
  async function reopenApp({ whileClosed }: { whileClosed: () => void }): Promise<void> {
    const stored = phone.logOutAndClose();
    whileClosed();
    await phone.open(stored);
  }

  it('a day after a logout', async () => {
    await reopenApp({ whileClosed: () => phone.passTime(DAY) });

    expectAppToKnowCloudTime();
  });

  it('if the clock was set back after hours of use', async () => {
    phone.useAppFor(5 * HOUR);
    await reopenApp({ whileClosed: setClockBackByTwoHours });

    expectAppToKnowCloudTime();
  });

  it('a day after it has noticed that the clock was set back', async () => {
    await reopenApp({ whileClosed: setClockBackByTwoHours });
    await reopenApp({ whileClosed: () => phone.passTime(DAY) });

    expectAppToKnowCloudTime();
  });
});
