import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { PhoneWithClock } from './testing/PhoneWithClock';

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

it('uses the phone’s own clock until it has reached the cloud', () => {
  phone.setClock({ ahead: HOUR });

  expect(phone.cloudTimeError()).toBeCloseTo(HOUR);
});

describe('knows the cloud’s time to the second if the phone’s clock', () => {
  it('is ahead', () => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();

    expectRightTime();
  });

  it('is behind, even if the cloud then responds slowly', () => {
    phone.setClock({ ahead: -10 * MINUTE });
    phone.request();
    phone.request({ duration: 30 * SECOND });

    expectRightTime();
  });

  it('is set forward between two requests', () => {
    phone.request();
    phone.setClock({ ahead: 10 * MINUTE });
    phone.request();

    expectRightTime();
  });

  it('is corrected while the phone is offline, even once the clock reaches its former time again', () => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
    phone.setClock({ ahead: 0 });
    phone.cloudTime();
    phone.passTime(3 * HOUR);

    expectRightTime();
  });

  it('is corrected during a long request, once the next request has ended', () => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
    phone.request({ duration: MINUTE, meanwhile: () => phone.setClock({ ahead: 0 }) });
    phone.request({ duration: MINUTE });

    expectRightTime();
  });

  it('is ahead, and the phone sleeps during a request', () => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
    phone.request({ meanwhile: () => phone.passTime(8 * HOUR) });

    expectRightTime();
  });

  it('is ahead, and the app is opened offline a day after a logout', async () => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
    const stored = phone.close();
    phone.passTime(24 * HOUR);
    await phone.open(stored);

    expectRightTime();
  });

  it('was corrected while the app was closed, and the app is opened offline', async () => {
    phone.setClock({ ahead: 2 * HOUR });
    for (let minute = 0; minute < 300; minute++) {
      phone.request();
      phone.passTime(MINUTE);
    }
    const stored = phone.close();
    phone.passTime(HOUR);
    phone.setClock({ ahead: 0 });
    await phone.open(stored);
    const storedLater = phone.close();
    phone.passTime(24 * HOUR);
    await phone.open(storedLater);

    expectRightTime();
  });

  it.each(['soon', 'Fri, 01 Jan 2100 00:00:00 GMT'])('is ahead, and a response has the date "%s"', (date) => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
    phone.request({ date });

    expectRightTime();
  });

  const expectRightTime = () => expect(Math.abs(phone.cloudTimeError())).toBeLessThanOrEqual(SECOND);
});

it('never adjusts a correct clock, and stores nothing for it', () => {
  for (let duration = 0; duration < 5 * SECOND; duration += 130) {
    phone.request({ duration });
    expect(phone.cloudTimeError()).toBe(0);
  }

  expect(phone.writes).toBe(0);
});

describe('with a wrong clock and many requests', () => {
  beforeEach(() => {
    phone.setClock({ ahead: 2 * HOUR });
    phone.request();
  });

  it('responses never turn the time back', () => {
    for (let count = 0; count < 200; count++)
      expect(phone.request({ duration: 370 })).toBeGreaterThanOrEqual(0);
  });

  it('the error of the clock is stored at most once a minute', () => {
    for (let count = 0; count < 200; count++) phone.request({ duration: 370 }); // takes 74 seconds

    expect(phone.writes).toBeLessThanOrEqual(3);
  });
});
