import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type PhoneWithClock, startPhoneWithFakeClock } from './testing/PhoneWithClock';

// A phone gets the cloud's time with each response, in whole seconds. If its own clock is wrong, it corrects the time, and
// stores the correction for the next start.

const SECOND = 1000;
const HOUR = 3600 * SECOND;

let phone: PhoneWithClock;
beforeEach(async () => {
  phone = await startPhoneWithFakeClock();
});
afterEach(() => void vi.useRealTimers());

it('a phone never corrects a right clock', () => {
  // The odd step makes the responses arrive at different fractions of a second.
  for (let duration = 0; duration < 5 * SECOND; duration += 130) {
    phone.request({ duration });
    expect(phone.cloudTimeError()).toBe(0);
  }

  expect(phone.storedCorrections).toBe(0);
});

describe('if a phone with a wrong clock sends many requests', () => {
  beforeEach(() => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
  });

  // Otherwise, a timer that has just ended would be running again.
  it('the responses never turn the time back', () => {
    for (let count = 0; count < 200; count++) {
      const { timeJump } = phone.request({ duration: 370 });
      expect(timeJump).toBeGreaterThanOrEqual(0);
    }
  });

  it('the phone stores a correction at most once a minute', () => {
    for (let count = 0; count < 200; count++) phone.request({ duration: 370 }); // takes 74 seconds

    expect(phone.storedCorrections).toBeLessThanOrEqual(3); // one for the first request, and two for the others
  });
});
