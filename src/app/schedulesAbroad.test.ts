import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { wakeup } from '#/control/testing/schedules';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { readTimezone } from '../../simulated-home/timezone';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];
const BERLIN = 'CET-1CEST,M3.5.0,M10.5.0/3';

let home: TestHome;
let app: AppAtHome;
/** A lamp of the first generation, whose clock uses UTC, and one of the second, which uses the home's time zone. */
let lamps: SimulatedDevice[];

beforeAll(async () => {
  home = await startTestHome({ timezone: BERLIN });
  app = await startAppAtHome(home);
  lamps = ['Kitchen lamp', 'Dining lamp'].map(home.device);
  for (const lamp of lamps) await app.untilRoute(lamp, 'local');
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await app.close();
  await home.close();
});

describe.each([
  // The hours differ, so that a schedule from another test can't switch on the lamps instead.
  ['in New York', { phoneZone: 'America/New_York', hour: 19 }],
  ['in Athens', { phoneZone: 'Europe/Athens', hour: 20 }],
  ['at home in Berlin', { phoneZone: 'Europe/Berlin', hour: 21 }],
])('if the phone is %s', (_, { phoneZone, hour }) => {
  beforeEach(() => {
    vi.stubEnv('TZ', phoneZone);
    advanceTo(12, 0); // whatever the time is when the test runs
    for (const lamp of lamps) lamp.journal.clear();
  });

  it('a new routine switches on the lamps at the home’s local time', async () => {
    await saveRoutine(hour, 30);
    for (const lamp of lamps) {
      await lamp.journal.waitFor(({ body }) => (body as { action?: string }).action === 'put');
      // The routine may replace one from an earlier test, which must not be left on the lamp.
      await vi.waitFor(() => expect(lamp.slots).toHaveLength(1));
    }

    await expectLightAt(hour, 30);
  });

  it('a new automation switches on the lamps at the home’s local time', async () => {
    await saveAutomation(hour, 45);

    await expectLightAt(hour, 45);
  });
});

/** Expects both lamps to switch on at this time in Berlin, and not before. */
async function expectLightAt(hour: number, minute: number): Promise<void> {
  const letDevicesReact = () => new Promise((resolve) => setTimeout(resolve, 300));
  advanceTo(hour, minute - 1); // until then, schedules from other tests may switch on the lamps
  await letDevicesReact();
  for (const lamp of lamps) lamp.change({ status: 'off' });

  // Ten seconds are left, because the clock goes on by itself, and automations only run while it is advanced.
  home.clock.advance(50_000);
  await letDevicesReact();
  for (const lamp of lamps) expect(lamp.state.status).toBe('off');

  home.clock.advance(10_000);
  for (const lamp of lamps) await vi.waitFor(() => expect(lamp.state.status).toBe('on'));
}

/** Advances the home's clock to the next time at which clocks in Berlin show this. */
function advanceTo(hour: number, minute: number): void {
  const now = home.clock.now();
  const timeOfDay = (now + readTimezone(BERLIN)(now)) % DAY;
  const target = (hour * 60 + minute) * MINUTE;
  home.clock.advance((target - timeOfDay + DAY) % DAY);
}

/** Saves a routine for every day, as its form does. */
async function saveRoutine(hour: number, minute: number): Promise<void> {
  const { getRoutineById } = await import('#/devices/schedules/routinesSlice');
  const ids = lamps.map(({ deviceId }) => deviceId);
  const routine = wakeup(ids, { dayOfWeek: EVERY_DAY, hour, minute });
  const stored = getRoutineById(routine.id)(app.store.getState());
  app.store.dispatch(app.routineActions.updateRoutine(routine));
  if (stored) app.routineCommands.updateRoutineOnAllDevices(stored, routine);
  else app.routineCommands.addRoutineToAllDevices(routine, []);
}

/** Saves an automation for every day, as its form does. */
async function saveAutomation(hour: number, minute: number): Promise<void> {
  const { buildCriteria, findTimeZone, readCriterion } = await import('#/schedules/automations/criteria');
  const { triggerFormat } = await import('#/schedules/automations/timeFormats');
  await app.saveAutomation('evening', (stored) => {
    const trigger = stored?.triggers[0];
    const values = {
      ...readCriterion(trigger, triggerFormat),
      type: 'timer' as const,
      timerDays: EVERY_DAY,
      clocks: [{ hour, minute }],
    };
    const timeZone = findTimeZone(trigger, values, triggerFormat);
    return {
      id: 'evening',
      name: 'Evening',
      isEnabled: true,
      triggers: buildCriteria(values, [], timeZone, triggerFormat),
      actions: [
        {
          name: '',
          entityInfo: lamps.map(({ record }) => record),
          service: { deviceType: DeviceTypes.LIGHT, state: { status: 'on' } },
        },
      ],
      conditions: [],
    };
  });
}
