import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type PhoneWithClock, startPhoneWithFakeClock } from './testing/PhoneWithClock';

/*
 * Phones share times, such as the end of a timer. They use the cloud's time for that, because a phone's own clock may be
 * wrong. Each response of the cloud contains its time in whole seconds.
 */

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;

let phone: PhoneWithClock;
beforeEach(async () => {
  phone = await startPhoneWithFakeClock();
});
afterEach(() => void vi.useRealTimers());

function expectAppToKnowCloudTime(): void {
  expect(Math.abs(phone.cloudTimeError())).toBeLessThanOrEqual(SECOND);
}

it('the app uses the phone’s clock until it has reached the cloud', () => {
  phone.setClock({ ahead: HOUR });

  expect(phone.cloudTimeError()).toBeCloseTo(HOUR);
});

describe('if the phone’s clock is behind, the app knows the cloud’s time', () => {
  beforeEach(() => {
    phone.setClock({ ahead: -HOUR });
    phone.request();
  });

  it('after a request', () => {
    expectAppToKnowCloudTime();
  });

  it('after another request with a slow response', () => {
    phone.request({ duration: MINUTE }); // when the response arrives, its time is out of date

    expectAppToKnowCloudTime();
  });
});

describe('if the phone’s clock is ahead, the app knows the cloud’s time', () => {
  beforeEach(() => {
    phone.setClock({ ahead: HOUR });
    phone.request();
  });

  it('after a request', () => {
    expectAppToKnowCloudTime();
  });

  it('after another request during which the phone slept', () => {
    phone.request({ meanwhile: () => phone.passTime(8 * HOUR) });

    expectAppToKnowCloudTime();
  });

  it('after a response with an unreadable date', () => {
    phone.request({ date: 'soon' });

    expectAppToKnowCloudTime();
  });

  it('after a response with a date decades ahead', () => {
    phone.request({ date: 'Fri, 01 Jan 2100 00:00:00 GMT' });

    expectAppToKnowCloudTime();
  });
});
