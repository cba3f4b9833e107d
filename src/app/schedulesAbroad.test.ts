import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { wakeup } from '#/control/testing/schedules';
import { DeviceTypes } from '#/devices/products/deviceTypes';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { readTimezone } from '../../simulated-home/timezone';
import { startTestApp, type TestApp } from './testing/startTestApp';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const timezone = 'CET-1CEST,M3.5.0,M10.5.0/3';
const inBerlin = readTimezone(timezone);

let home: TestHome;
let app: TestApp;
let screens: Awaited<ReturnType<typeof loadScreens>>;

/** Imports the functions with which the forms save. */
const loadScreens = async () => ({
  ...(await import('#/control/routines/routineState')),
  ...(await import('#/devices/schedules/routinesSlice')),
  ...(await import('#/schedules/automations/criteria')),
  ...(await import('#/schedules/automations/timeFormats')),
});

beforeAll(async () => {
  home = await startTestHome({ timezone });
  app = await startTestApp({ cloudUrl: home.cloud.url, homeUrl: home.controlUrl });
  screens = await loadScreens();
  await app.logIn(home.cloud.demoAccount);
  app.connectDevices();
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await app.close();
  await home.close();
});

/** A lamp of the first generation, whose clock uses UTC, and one of the second, which uses the home's time zone. */
const lamps = () => ['Kitchen lamp', 'Dining lamp'].map(home.device);
const areOn = () => lamps().map(({ state }) => state.status === 'on');

/** Advances the home's clock to one second before this time in Berlin. */
function passUntil(hour: number, minute: number) {
  const now = home.clock.now();
  const inTheDay = (now + inBerlin(now)) % DAY;
  home.clock.advance((((hour * 60 + minute) * MINUTE - inTheDay + DAY) % DAY) - 1000);
}

/** Expects the lamps to switch on at this time, and not before. */
async function expectLightAt(hour: number, minute: number) {
  for (const lamp of lamps()) lamp.change({ status: 'off' });
  passUntil(hour, minute);
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(areOn()).toEqual([false, false]);
  home.clock.advance(2000);
  await vi.waitFor(() => expect(areOn()).toEqual([true, true]));
}

function saveRoutine(hour: number) {
  const { getRoutineById, routineActions, routineState } = screens;
  const after = wakeup(
    lamps().map(({ deviceId }) => deviceId),
    { dayOfWeek: [1, 2, 3, 4, 5, 6, 7], hour },
  );
  const before = getRoutineById(after.id)(app.store.getState());
  app.store.dispatch(routineActions.updateRoutine(after));
  if (before) routineState.updateRoutineOnAllDevices(before, after);
  else routineState.addRoutineToAllDevices(after, []);
}

const saveAutomation = (hour: number) =>
  app.saveAutomation('evening', (stored) => {
    const { buildCriteria, findTimeZone, triggerFormat, readCriterion } = screens;
    const before = stored?.triggers[0];
    const clocks = [{ hour, minute: 45 }];
    const values = { ...readCriterion(before, triggerFormat), type: 'timer' as const, clocks };
    const everyDay = { ...values, timerDays: [1, 2, 3, 4, 5, 6, 7] };
    const entityInfo = lamps().map(({ record }) => record);
    const service = { deviceType: DeviceTypes.LIGHT, state: { status: 'on' as const } };
    return {
      id: 'evening',
      name: 'Evening',
      isEnabled: true,
      triggers: buildCriteria(everyDay, [], findTimeZone(before, values, triggerFormat), triggerFormat),
      actions: [{ name: '', entityInfo, service }],
      conditions: [],
    };
  });

it.each([
  ['in New York', 'America/New_York', 19],
  ['in Athens', 'Europe/Athens', 20],
  ['at home', 'Europe/Berlin', 21],
])(
  'schedules that are created %s switch on lamps of all generations at the home’s local time',
  async (_, zone, hour) => {
    vi.stubEnv('TZ', zone);
    passUntil(12, 0); // whatever the time is when the test runs
    saveRoutine(hour);
    await saveAutomation(hour);
    const utcHour = hour - inBerlin(home.clock.now()) / (60 * MINUTE);
    const written = () => lamps().map(({ slots }) => slots.map(({ commands }) => commands.split(' * ')[0]));
    await vi.waitFor(() => expect(written()).toEqual([[`C 30 ${utcHour}`], [`C 30 ${hour}`]]));
    await expectLightAt(hour, 30);
    await expectLightAt(hour, 45);
  },
);
