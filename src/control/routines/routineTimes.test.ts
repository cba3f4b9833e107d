import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { updateCloudTime } from '#/core/cloudTime';
import { deviceActions } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { queueUserChange } from './slotQueue';
import { changeWithoutSaving, createRoutine, editRoutine, switchOffRoutine } from './testing/userRoutines';

// Lamps run routines by their own clocks. Those of the first generation show UTC. Newer ones follow a rule that the lamp
// got at its setup. A rule only has whole hours, and some are outdated. So each lamp gets the time that its clock shows
// when it is 06:30 at home. If its clock doesn't change together with the time at home, it gets its routines again.

const FIRST_GENERATION = { hardwareRevision: '1' };
const BERLIN = { timeZoneName: 'Europe/Berlin', timezone: 'CET-1CEST,M3.5.0,M10.5.0/3' };
/** Egypt has had summer time since 2023, which this rule lacks. So the clocks of newer lamps never change. */
const CAIRO = { timeZoneName: 'Africa/Cairo', timezone: 'EET-2' };

const ONE_MINUTE = 60_000;
const ONE_HOUR = 60 * ONE_MINUTE;

let home: TestHome;
beforeEach(() => {
  home = openTestHome(); // in June
  home.startRoutineWorker();
});
afterEach(async () => {
  await home.close();
  vi.unstubAllEnvs();
});

describe('in June, and while the phone is in New York, lamps get the right time for 06:30', () => {
  beforeEach(() => void vi.stubEnv('TZ', 'America/New_York'));

  // `utc` is the time for a lamp of the first generation, and `byRule` the one for a newer lamp.
  it.each([
    [
      'Berlin, where the rule is right',
      { zone: BERLIN, utc: { hour: 4, minute: 30 }, byRule: { hour: 6, minute: 30 } },
    ],
    [
      'Cairo, where the rule lacks summer time',
      { zone: CAIRO, utc: { hour: 3, minute: 30 }, byRule: { hour: 5, minute: 30 } },
    ],
    [
      'Mexico City, where the rule still has summer time',
      {
        zone: { timeZoneName: 'America/Mexico_City', timezone: 'CST6CDT,M4.1.0,M10.5.0' },
        utc: { hour: 12, minute: 30 },
        byRule: { hour: 7, minute: 30 },
      },
    ],
    [
      'Kolkata, where the rule lacks half an hour',
      {
        zone: { timeZoneName: 'Asia/Kolkata', timezone: 'IST-5' },
        utc: { hour: 1, minute: 0 },
        byRule: { hour: 6, minute: 0 },
      },
    ],
    [
      'a zone without a rule, where lamps have got the one of Berlin',
      {
        zone: { timeZoneName: 'Etc/GMT-5', timezone: BERLIN.timezone }, // 5 hours ahead of UTC
        utc: { hour: 1, minute: 30 },
        byRule: { hour: 3, minute: 30 },
      },
    ],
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

    expect(firstLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 4, minute: 30 }) });
    expect(newerLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 6, minute: 30 }) });
  });
});

describe.each([
  ['a lamp of the first generation', { fields: FIRST_GENERATION, hourOnLamp: 3 }],
  ['a newer lamp', { fields: {}, hourOnLamp: 5 }],
])('after the phone has moved from Cairo to New York, %s in Cairo', (_, { fields, hourOnLamp }) => {
  let lamp: TestDevice;
  let routine: Routine;
  beforeEach(async () => {
    lamp = home.addDevice('lamp', { ...fields, ...CAIRO });
    routine = createRoutine(createWakeupRoutine(['lamp'], { hour: 6, minute: 30 }));
    await home.untilAnswered();
    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: hourOnLamp, minute: 30 }) });
    lamp.takeCommands();

    vi.stubEnv('TZ', 'America/New_York');
    home.restartRoutineWorker();
    await home.pass(ONE_HOUR);
  });

  it('keeps its routine', () => {
    expect(lamp.takeCommands()).toEqual([]);
  });

  it('gets the right time if the routine is changed to 06:45', async () => {
    editRoutine(routine, { minute: 45 });
    await home.untilAnswered();

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: hourOnLamp, minute: 45 }) });
  });
});

describe('if a phone with outdated time zones sends a lamp the winter time in June, the lamp', () => {
  let lamp: TestDevice;
  beforeEach(async () => {
    lamp = home.addDevice('lamp', { ...FIRST_GENERATION, ...BERLIN });
    createRoutine(createWakeupRoutine(['lamp'], { hour: 6, minute: 30 }));
    await home.untilAnswered();

    sendWinterTime();
    await home.untilUpdated();
  });

  function sendWinterTime(): void {
    lamp.fillSlot(201, wakeupRoutineCommands({ hour: 5, minute: 30 }));
    // The other phone also stores how many minutes the lamp's clock is behind the time in Berlin in winter.
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', clockLag: 60 }));
  }

  it('gets the right time back', () => {
    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 4, minute: 30 }) });
  });

  it('gets the right time back only once, so that the two phones don’t overwrite each other forever', async () => {
    sendWinterTime();
    lamp.takeCommands();
    await home.pass(ONE_HOUR);

    expect(lamp.takeCommands()).toEqual([]);
  });
});

/** Sets the clocks of the cloud and the phone, and restarts the app. By default, the phone's clock is right. */
function startAppAt(time: string, { timeOnPhone = time } = {}): void {
  vi.setSystemTime(timeOnPhone);
  updateCloudTime(new Date(time).toUTCString(), Date.now());
  home.restartRoutineWorker();
}

describe('when summer time ends in Cairo, a routine is sent again', () => {
  it.each([
    [
      'to a lamp of the first generation, whose clock shows UTC',
      { fields: FIRST_GENERATION, hourInSummer: 3, hourInWinter: 4 },
    ],
    ['to a newer lamp, whose clock has no summer time', { fields: {}, hourInSummer: 5, hourInWinter: 6 }],
  ])('%s', async (_, { fields, hourInSummer, hourInWinter }) => {
    const lamp = home.addDevice('lamp', { ...fields, ...CAIRO });
    createRoutine(createWakeupRoutine(['lamp'], { hour: 6, minute: 30 }));
    await home.untilAnswered();
    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: hourInSummer, minute: 30 }) });

    startAppAt('2026-10-29T20:59Z'); // one minute before the end of summer time
    await home.pass(ONE_HOUR);

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: hourInWinter, minute: 30 }) });
  });
});

it('when summer time ends in Berlin, a newer lamp gets nothing, because its clock is right', async () => {
  const lamp = home.addDevice('lamp', BERLIN);
  createRoutine(createWakeupRoutine(['lamp'], { hour: 6, minute: 30 }));
  await home.untilAnswered();
  lamp.takeCommands();

  startAppAt('2026-10-25T00:59Z');
  await home.pass(2 * ONE_HOUR);

  expect(lamp.takeCommands()).toEqual([]);
});

// 06:30 in Berlin is 04:30 UTC in summer, and 05:30 UTC in winter.
describe('when summer time ends in Berlin, a lamp of the first generation', () => {
  const IN_SUMMER = wakeupRoutineCommands({ hour: 4, minute: 30 });
  const IN_WINTER = wakeupRoutineCommands({ hour: 5, minute: 30 });
  const ONE_MINUTE_BEFORE = '2026-10-25T00:59Z';
  let lamp: TestDevice;
  let routine: Routine;
  beforeEach(async () => {
    lamp = home.addDevice('lamp', { ...FIRST_GENERATION, ...BERLIN });
    routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6, minute: 30 }));
    await home.untilAnswered();
    expect(lamp.stored).toEqual({ 201: IN_SUMMER });
    lamp.takeCommands();
  });

  // The app checks the clocks at 01:00 by the cloud's clock, because the phone's own clock may be wrong.
  it('gets its routine again at once, even if the phone’s clock is five minutes slow', async () => {
    startAppAt(ONE_MINUTE_BEFORE, { timeOnPhone: '2026-10-25T00:54Z' });
    await home.pass(2 * ONE_MINUTE);

    expect(lamp.stored).toEqual({ 201: IN_WINTER });
  });

  it('gets its routine again even if it is just storing it', async () => {
    startAppAt(ONE_MINUTE_BEFORE);
    lamp.onNext('put', () => {
      vi.setSystemTime('2026-10-25T01:00Z');
      // With each report of a lamp, the app checks its clock.
      home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', openSlotCount: 11 }));
    });
    queueUserChange('lamp', 201);
    await home.pass(ONE_MINUTE);

    expect(lamp.stored).toEqual({ 201: IN_WINTER });
  });

  it('gets its routine only once, even if the app is restarted', async () => {
    startAppAt(ONE_MINUTE_BEFORE);
    await home.pass(2 * ONE_HOUR);
    home.restartRoutineWorker();
    await home.pass(ONE_HOUR);

    expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
  });

  it('gets neither routines that are switched off nor those of other lamps', async () => {
    switchOffRoutine(createRoutine(createWakeupRoutine(['lamp'], { id: 202 })));
    createRoutine(createWakeupRoutine(['other lamp'], { id: 203 }));
    await home.untilAnswered();
    lamp.takeCommands();

    startAppAt(ONE_MINUTE_BEFORE);
    await home.pass(2 * ONE_HOUR);

    expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
  });

  it('gets its routine again when it is back, if it is out of reach until December', async () => {
    home.setConnection('lamp', { status: 'unreachable' });
    startAppAt('2026-12-01');
    await home.pass(ONE_HOUR);

    home.setConnection('lamp');
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: IN_WINTER });
  });

  describe('while the app is closed,', () => {
    it('also gets a routine again that another phone has created in the meantime', async () => {
      lamp.fillSlot(202, IN_SUMMER);
      home.replaceSettingsInCloud({ routines: [routine, { ...routine, id: 202 }] });

      startAppAt('2026-12-01');
      await home.untilUpdated();

      expect(lamp.stored).toEqual({ 201: IN_WINTER, 202: IN_WINTER });
    });

    it('gets only the routines again that the cloud lacks while the cloud is down', async () => {
      changeWithoutSaving(() => createRoutine({ ...routine, id: 202 }));
      await home.untilAnswered();
      home.breakCloud();

      startAppAt('2026-12-01');
      await home.untilUpdated();

      expect(lamp.stored).toEqual({ 201: IN_SUMMER, 202: IN_WINTER });
    });

    it('gets nothing again if another phone has already sent the winter time', async () => {
      lamp.fillSlot(201, IN_WINTER);
      // The other phone has also stored how many minutes the lamp's clock is behind the time in Berlin.
      home.replaceSettingsInCloud({ devices: [{ ...home.record('lamp'), clockLag: 60 }] });

      startAppAt('2026-12-01');
      await home.pass(ONE_HOUR);

      expect(lamp.takeCommands()).toEqual([]);
    });
  });
});
