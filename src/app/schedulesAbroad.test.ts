import { afterAll, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { lampTask } from '#/control/testing/schedules';
import { sleep } from '#/core/time';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { readTimezone } from '../../simulated-home/timezone';
import { home, type Phone, startHomeIn, startPhoneWithDevices } from './testing/phonesAtHome';
import { DAY } from './testing/virtualHome/virtualTime';

/*
 * Lamps run routines themselves, and the cloud runs automations. Both use the time at home, even if the user creates them
 * while travelling.
 */

/** The app never sends devices this rule, which is 5:45 hours ahead of UTC. */
const KATHMANDU = { timezone: '<+0545>-5:45', timeZoneName: 'Asia/Kathmandu' };

let app: Phone;
/** A lamp of the first generation, whose clock uses UTC, and one of the second, which uses the home's time zone. */
let lamps: SimulatedDevice[];

beforeAll(() => startHomeIn(KATHMANDU));
beforeAll(async () => {
  app = await startPhoneWithDevices();
  lamps = ['Kitchen lamp', 'Dining lamp'].map(home.device);
  for (const lamp of lamps) await app.untilRoute(lamp, 'local');
});
afterAll(() => void vi.unstubAllEnvs());

describe.each([
  ['in New York', 'America/New_York'],
  ['in Tashkent', 'Asia/Tashkent'], // where the app sends devices the same rule as in Kathmandu
  ['at home in Kathmandu', 'Asia/Kathmandu'],
])('if the phone is %s', (_, phoneZone) => {
  beforeEach(() => {
    vi.stubEnv('TZ', phoneZone);
    advanceTo('12:00:00');
    for (const lamp of lamps) lamp.change({ status: 'off' });
  });

  it('a new routine for 19:30 switches on the lamps when it is 19:30 at home', async () => {
    await createDailyRoutine({ hour: 19, minute: 30 });

    await expectLightAtHalfPastSeven();
  });

  it('a new automation for 19:30 switches on the lamps when it is 19:30 at home', async () => {
    await createDailyAutomation({ hour: 19, minute: 30 });

    await expectLightAtHalfPastSeven();
  });
});

const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];

/** Creates a routine that switches on the lamps, as its form does. Resolves once the lamps have stored it. */
async function createDailyRoutine(time: { hour: number; minute: number }): Promise<void> {
  const tasks = [lampTask(lamps.map(({ deviceId }) => deviceId))];
  const untilStored = (count: number) =>
    vi.waitFor(() => {
      for (const { slots } of lamps) expect(slots).toHaveLength(count);
    });

  app.addRoutine('Evening', { dayOfWeek: EVERY_DAY, ...time, tasks });
  onTestFinished(async () => {
    app.removeRoutine('Evening');
    await untilStored(0);
  });
  await untilStored(1);
}

/** Creates an automation that switches on the lamps, as its form does. */
async function createDailyAutomation(time: { hour: number; minute: number }): Promise<void> {
  const { buildCriteria, findTimeZone, readCriterion } = await app.load(
    () => import('#/schedules/automations/criteria'),
  );
  const { triggerFormat } = await app.load(() => import('#/schedules/automations/timeFormats'));
  const values = {
    ...readCriterion(undefined, triggerFormat),
    type: 'timer' as const,
    timerDays: EVERY_DAY,
    clocks: [time],
  };
  const timeZone = findTimeZone(undefined, values, triggerFormat);
  const switchOn = {
    name: '',
    entityInfo: lamps.map(({ record }) => record),
    service: { deviceType: DeviceTypes.LIGHT, state: { status: 'on' as const } },
  };
  await app.addAutomation('Evening', {
    triggers: buildCriteria(values, [], timeZone, triggerFormat),
    actions: [switchOn],
  });
  onTestFinished(() => app.removeAutomation('Evening'));
}

/** Expects both lamps to switch on at 19:30 in Kathmandu, and not before. */
async function expectLightAtHalfPastSeven(): Promise<void> {
  // This is ten seconds early, because the home's clock also runs while the test waits.
  advanceTo('19:29:50');
  await sleep(300); // by now, the lamps would have reacted
  for (const lamp of lamps) expect(lamp.state.status).toBe('off');

  advanceTo('19:30:00');
  for (const lamp of lamps) await vi.waitFor(() => expect(lamp.state.status).toBe('on'));
}

/** Advances the home's clock to the next time at which clocks in Kathmandu show this. */
function advanceTo(time: string): void {
  const now = home.clock.now();
  const timeAtHome = now + readTimezone(KATHMANDU.timezone)(now);
  const target = Date.parse(`1970-01-01T${time}Z`);
  home.clock.advance((target - (timeAtHome % DAY) + DAY) % DAY);
}
