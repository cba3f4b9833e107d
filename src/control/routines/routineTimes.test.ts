import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { createWakeupRoutine, lampTask, purifierTask, wakeupRoutineCommands } from '../testing/schedules';
import { BERLIN, CAIRO, FIRST_GENERATION } from './testing/lampClocks';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';
import { createRoutine } from './testing/userRoutines';

// Lamps run routines by their own clocks, which `lampClocks.ts` explains. So each lamp gets the time that its clock shows
// when it is 06:30 at home.

/** Mexico City no longer has summer time, but this rule still does. */
const MEXICO_CITY = { timeZoneName: 'America/Mexico_City', timezone: 'CST6CDT,M4.1.0,M10.5.0' };
/** Kolkata is 5½ hours ahead of UTC, but this rule lacks the half hour. */
const KOLKATA = { timeZoneName: 'Asia/Kolkata', timezone: 'IST-5' };
/** This zone is 5 hours ahead of UTC. It has no rule, so lamps have got the one of Berlin. */
const WITHOUT_RULE = { timeZoneName: 'Etc/GMT-5', timezone: BERLIN.timezone };

let home: RoutineHome;
beforeEach(() => {
  home = openRoutineHome(); // in June
});
afterEach(() => void vi.unstubAllEnvs());

describe('in June, and while the phone is in New York, lamps get the right time for 06:30', () => {
  beforeEach(() => void vi.stubEnv('TZ', 'America/New_York'));

  // `utc` is the time for a lamp of the first generation, and `byRule` the one for a newer lamp.
  it.each([
    ['Berlin', { zone: BERLIN, utc: '04:30', byRule: '06:30' }],
    ['Cairo', { zone: CAIRO, utc: '03:30', byRule: '05:30' }],
    ['Mexico City', { zone: MEXICO_CITY, utc: '12:30', byRule: '07:30' }],
    ['Kolkata', { zone: KOLKATA, utc: '01:00', byRule: '06:00' }],
    ['Etc/GMT-5', { zone: WITHOUT_RULE, utc: '01:30', byRule: '03:30' }],
  ])('in %s', async (_, { zone, utc, byRule }) => {
    const firstLamp = home.addDevice('first generation', { ...FIRST_GENERATION, ...zone });
    const newerLamp = home.addDevice('newer', zone);

    createRoutine(createWakeupRoutine(['first generation', 'newer'], { hour: 6, minute: 30 }));
    await home.untilAnswered();

    expect(firstLamp.stored).toEqual({ 201: wakeupRoutineCommands(utc) });
    expect(newerLamp.stored).toEqual({ 201: wakeupRoutineCommands(byRule) });
  });

  it.each([
    ['only the rule', { fields: { timezone: BERLIN.timezone }, otherDevice: CAIRO }],
    ['no time zone, if another device has one', { fields: {}, otherDevice: BERLIN }],
  ])('in Berlin, even if another app has stored %s', async (_, { fields, otherDevice }) => {
    home.addDevice('other', otherDevice);
    const firstLamp = home.addDevice('first generation', { ...FIRST_GENERATION, ...fields });
    const newerLamp = home.addDevice('newer', fields);

    createRoutine(createWakeupRoutine(['first generation', 'newer'], { hour: 6, minute: 30 }));
    await home.untilAnswered();

    expect(firstLamp.stored).toEqual({ 201: wakeupRoutineCommands('04:30') });
    expect(newerLamp.stored).toEqual({ 201: wakeupRoutineCommands('06:30') });
  });
});

const startCleaning = {
  name: '',
  devices: ['device'],
  rooms: [],
  groups: [],
  vacuumCleanerTask: { start: true },
};

// For every day, devices whose clocks show UTC get a list of all days, and others get a star.
it.each([
  [
    'a lamp of an unknown revision, like one of the first generation, gets UTC',
    {
      device: { hardwareRevision: undefined },
      task: lampTask(['device'], 0),
      stored: 'C 30 4 * * 0,1,2,3,4,5,6;s 1;',
    },
  ],
  [
    'a vacuum of any revision gets UTC',
    {
      device: { productId: ProductIds.ZR2, hardwareRevision: '3' },
      task: startCleaning,
      stored: 'C 30 4 * * 0,1,2,3,4,5,6;s 1;',
    },
  ],
  [
    'an air purifier of any revision gets the time at home',
    {
      device: { productId: ProductIds.AIR_PUVRA, hardwareRevision: '1' },
      task: purifierTask(['device'], { power: false }),
      stored: 'C 30 6 * * *;rm 0 0;',
    },
  ],
])('in Berlin, %s', async (_, { device: fields, task, stored }) => {
  const device = home.addDevice('device', { ...BERLIN, ...fields });
  const everyDay = [1, 2, 3, 4, 5, 6, 7];
  createRoutine(createWakeupRoutine([], { tasks: [task], dayOfWeek: everyDay, hour: 6, minute: 30 }));
  await home.untilAnswered();

  expect(device.stored).toEqual({ 201: stored });
});

it.each([
  ['a lamp of the first generation', FIRST_GENERATION],
  ['a newer lamp', {}],
])('%s in Cairo keeps its routine when the phone moves to New York', async (_, fields) => {
  const lamp = home.addDevice('lamp', { ...fields, ...CAIRO });
  createRoutine(createWakeupRoutine(['lamp'], { id: 201 }));
  await home.untilAnswered();
  expect(lamp.takeCommands()).toContain('put 201');

  vi.stubEnv('TZ', 'America/New_York');
  home.restartRoutineWorker();
  await home.pass(3_600_000); // In this hour, the app checks the lamp's clock several times.

  expect(lamp.takeCommands()).toEqual([]);
});
