import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { BerlinHome } from './testing/BerlinHome';
import { PHONE_TIME_ZONES } from './testing/timeZones';

// Newer lamps keep local time. Older ones keep UTC, so the app converts the times of their routines. This home is in
// Berlin, where clocks are two hours ahead of UTC in summer.

// The time at home counts, wherever the phone is.
describe.each(PHONE_TIME_ZONES)('if the user adds a routine for 06:30 on a phone in %s,', (phoneTimeZone) => {
  let home: BerlinHome;
  beforeEach(() => {
    vi.stubEnv('TZ', phoneTimeZone);
    home = new BerlinHome();
  });
  afterEach(async () => {
    await home.close();
    vi.unstubAllEnvs();
  });

  it('a newer lamp runs it at 06:30, and an older one at 04:30 UTC', async () => {
    await home.userAddsRoutine('06:30');

    expect(home.timeOnNewerLamp()).toBe('06:30');
    expect(home.timeOnOlderLamp()).toBe('04:30');
  });

  it('an older lamp runs it at 05:30 UTC after the user has changed it to 07:30', async () => {
    await home.userAddsRoutine('06:30');
    await home.userChangesRoutine({ to: '07:30' });

    expect(home.timeOnOlderLamp()).toBe('05:30');
  });

  it('an older lamp gets the right time back after an old version of the app has sent a wrong one', async () => {
    await home.userAddsRoutine('06:30');
    home.oldAppInBogotaSendsRoutine({ inUtc: '11:30' }); // It has converted 06:30 in Bogotá, not in Berlin.
    expect(home.timeOnOlderLamp()).toBe('11:30');

    await home.seconds(5);

    expect(home.timeOnOlderLamp()).toBe('04:30');
  });
});
