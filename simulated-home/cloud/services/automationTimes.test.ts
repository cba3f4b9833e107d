import { afterEach, beforeEach, describe, it, vi } from 'vitest';
import {
  expectSofaLampIsOn,
  expectSofaLampStaysOff,
  storeAutomation,
} from '../../testing/sofaLampAutomation.ts';
import { startTestHome, type TestHome } from '../../testing/startTestHome.ts';
import type { AutomationTrigger } from '../cloudData.ts';

// Each test stores an automation that switches the sofa lamp on at some time, and advances the home's clock.

const SUNDAY = 7;
const MONDAY = 1;

let home: TestHome;
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-06-21T12:00Z') }); // a Sunday
  home = await startTestHome();
});
afterEach(async () => {
  await home.close();
  vi.useRealTimers();
});

/** Advances the clock to a time on this Sunday, such as "19:30+05:30" for 19:30 in Kolkata. */
function advanceTo(time: string) {
  home.clock.advance(Date.parse(`2026-06-21T${time}`) - home.clock.now());
}

describe('an automation at 19:30 in Kolkata', () => {
  const halfPastSeven = { hour: '19', minute: '30', timeZone: 'Asia/Kolkata' };

  it('runs at that time', async () => {
    storeAutomation(home, { timer: { ...halfPastSeven, dayOfWeek: [SUNDAY] } });

    advanceTo('19:29+05:30');
    await expectSofaLampStaysOff(home);

    advanceTo('19:30+05:30');
    await expectSofaLampIsOn(home);
  });

  it('doesn’t run on other days', async () => {
    storeAutomation(home, { timer: { ...halfPastSeven, dayOfWeek: [MONDAY] } });

    advanceTo('23:00Z');

    await expectSofaLampStaysOff(home);
  });
});

// In Berlin, the sun sets at 21:33 on this day.
describe('an automation 90 minutes before sunset in Berlin', () => {
  const beforeSunset: AutomationTrigger = {
    sun: {
      latitude: 52.5,
      longitude: 13.4,
      timeZone: 'Europe/Berlin',
      sunSet: { offset: '-90', dayOfWeek: [1, 2, 3, 4, 5, 6, 7] },
    },
  };

  it('runs at 20:03', async () => {
    storeAutomation(home, beforeSunset);

    advanceTo('20:02+02:00');
    await expectSofaLampStaysOff(home);

    advanceTo('20:03+02:00');
    await expectSofaLampIsOn(home);
  });

  it('doesn’t run while it is disabled', async () => {
    storeAutomation(home, beforeSunset, { isEnabled: false });

    advanceTo('23:00Z');

    await expectSofaLampStaysOff(home);
  });
});
