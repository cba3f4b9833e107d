import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { createRoutine, editRoutine } from './testing/userRoutines';

// Lamps run routines by their own clocks. Those of the first generation show UTC. Newer ones follow a rule that the lamp
// got at its setup. A rule only has whole hours, and some are outdated. So a lamp gets the time that its clock will show
// when it is 06:30 at home. What happens when summer time ends is in `endOfSummerTime`.

const FIRST_GENERATION = { hardwareRevision: '1' };
const BERLIN = { timeZoneName: 'Europe/Berlin', timezone: 'CET-1CEST,M3.5.0,M10.5.0/3' };
const CAIRO = { timeZoneName: 'Africa/Cairo', timezone: 'EET-2' }; // lacks the summer time that Egypt has had since 2023

const ONE_HOUR = 3_600_000;

let home: TestHome;
beforeEach(() => {
  home = openTestHome(); // in June
  home.startRoutineWorker();
});
afterEach(async () => {
  await home.close();
  vi.unstubAllEnvs();
});

async function addRoutineForHalfPastSix(...lamps: string[]): Promise<Routine> {
  const routine = createRoutine(createWakeupRoutine(lamps, { id: 201, hour: 6, minute: 30 }));
  await home.untilAnswered();
  return routine;
}

describe('in June, and while the phone is in New York, lamps get the right time for 06:30', () => {
  beforeEach(() => void vi.stubEnv('TZ', 'America/New_York'));

  it.each([
    ['Berlin, where the rule is right', { zone: BERLIN, older: { hour: 4 }, newer: { hour: 6 } }],
    ['Cairo, where the rule lacks summer time', { zone: CAIRO, older: { hour: 3 }, newer: { hour: 5 } }],
    [
      'Mexico City, where the rule still has summer time',
      {
        zone: { timeZoneName: 'America/Mexico_City', timezone: 'CST6CDT,M4.1.0,M10.5.0' },
        older: { hour: 12 },
        newer: { hour: 7 },
      },
    ],
    [
      'Kolkata, where the rule lacks half an hour',
      {
        zone: { timeZoneName: 'Asia/Kolkata', timezone: 'IST-5' },
        older: { hour: 1, minute: 0 },
        newer: { hour: 6, minute: 0 },
      },
    ],
    [
      'a zone without a rule, where lamps have got the one of Berlin',
      {
        zone: { timeZoneName: 'Etc/GMT-5', timezone: BERLIN.timezone }, // 5 hours ahead of UTC
        older: { hour: 1 },
        newer: { hour: 3 },
      },
    ],
  ])('in %s', async (_, { zone, older, newer }) => {
    const olderLamp = home.addDevice('older', { ...FIRST_GENERATION, ...zone });
    const newerLamp = home.addDevice('newer', zone);

    await addRoutineForHalfPastSix('older', 'newer');

    expect(olderLamp.stored).toEqual({ 201: wakeupRoutineCommands(older) });
    expect(newerLamp.stored).toEqual({ 201: wakeupRoutineCommands(newer) });
  });

  it.each([
    ['only the rule', { fields: { timezone: BERLIN.timezone }, otherDevice: CAIRO }],
    ['no time zone, if another device has one', { fields: {}, otherDevice: BERLIN }],
  ])('in Berlin, even if another app has stored %s', async (_, { fields, otherDevice }) => {
    home.addDevice('other', otherDevice);
    const olderLamp = home.addDevice('older', { ...FIRST_GENERATION, ...fields });
    const newerLamp = home.addDevice('newer', fields);

    await addRoutineForHalfPastSix('older', 'newer');

    expect(olderLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 4 }) });
    expect(newerLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 6 }) });
  });
});

it.each([
  ['a lamp of the first generation', { fields: FIRST_GENERATION, sevenThirty: { hour: 4 } }],
  ['a newer lamp', { fields: {}, sevenThirty: { hour: 6 } }],
])(
  '%s in Cairo keeps its routine while the phone travels, and then gets a new time correctly',
  async (_, { fields, sevenThirty }) => {
    vi.stubEnv('TZ', 'Africa/Cairo');
    const lamp = home.addDevice('lamp', { ...fields, ...CAIRO });
    const routine = await addRoutineForHalfPastSix('lamp');
    lamp.takeCommands();

    vi.stubEnv('TZ', 'America/New_York');
    home.startRoutineWorker();
    await home.pass(ONE_HOUR);
    expect(lamp.takeCommands()).toEqual([]);

    editRoutine(routine, { hour: 7 });
    await home.untilAnswered();
    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands(sevenThirty) });
  },
);
