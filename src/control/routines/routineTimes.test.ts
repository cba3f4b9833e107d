import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { updateCloudTime } from '#/core/cloudTime';
import { deviceActions } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { queueUserChange } from './slotQueue';
import { createRoutine, editRoutine, noteUnsaved, switchOffRoutine } from './testing/userRoutines';

// Lamps run routines by their own clocks. Those of the first generation show UTC. Newer ones follow a rule that the lamp
// got at its setup. A rule only has whole hours, and some are outdated. So a lamp gets the time that its clock will show
// when it is 06:30 at home, and gets the routine again if that time changes at the end of summer time.

const FIRST_GENERATION = { hardwareRevision: '1' };
/** 06:30 is 04:30 UTC in summer, and 05:30 UTC in winter. */
const BERLIN = { timeZoneName: 'Europe/Berlin', timezone: 'CET-1CEST,M3.5.0,M10.5.0/3' };
/**
 * 06:30 is 03:30 UTC in summer, and 04:30 UTC in winter. The rule lacks the summer time that Egypt has had since 2023, so
 * newer lamps show 05:30 then.
 */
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

/** Creates the routine 201 for 06:30, and waits until the lamps have stored it. */
async function addRoutineForHalfPastSix(...lamps: string[]): Promise<Routine> {
  const routine = createRoutine(createWakeupRoutine(lamps, { id: 201, hour: 6, minute: 30 }));
  await home.untilAnswered();
  return routine;
}

describe('in June, and while the phone is in New York, lamps get the right time for 06:30', () => {
  beforeEach(() => void vi.stubEnv('TZ', 'America/New_York'));

  it.each([
    ['Berlin, where the rule is right', { zone: BERLIN, inUtc: { hour: 4 }, byRule: { hour: 6 } }],
    ['Cairo, where the rule lacks summer time', { zone: CAIRO, inUtc: { hour: 3 }, byRule: { hour: 5 } }],
    [
      'Mexico City, where the rule still has summer time',
      {
        zone: { timeZoneName: 'America/Mexico_City', timezone: 'CST6CDT,M4.1.0,M10.5.0' },
        inUtc: { hour: 12 },
        byRule: { hour: 7 },
      },
    ],
    [
      'Kolkata, where the rule lacks half an hour',
      {
        zone: { timeZoneName: 'Asia/Kolkata', timezone: 'IST-5' },
        inUtc: { hour: 1, minute: 0 },
        byRule: { hour: 6, minute: 0 },
      },
    ],
    [
      'a zone without a rule, where lamps have got the one of Berlin',
      {
        zone: { timeZoneName: 'Etc/GMT-5', timezone: BERLIN.timezone }, // 5 hours ahead of UTC
        inUtc: { hour: 1 },
        byRule: { hour: 3 },
      },
    ],
  ])('in %s', async (_, { zone, inUtc, byRule }) => {
    const firstLamp = home.addDevice('first generation', { ...FIRST_GENERATION, ...zone });
    const newerLamp = home.addDevice('newer', zone);

    await addRoutineForHalfPastSix('first generation', 'newer');

    expect(firstLamp.stored).toEqual({ 201: wakeupRoutineCommands(inUtc) });
    expect(newerLamp.stored).toEqual({ 201: wakeupRoutineCommands(byRule) });
  });

  it.each([
    ['only the rule', { fields: { timezone: BERLIN.timezone }, otherDevice: CAIRO }],
    ['no time zone, if another device has one', { fields: {}, otherDevice: BERLIN }],
  ])('in Berlin, even if another app has stored %s', async (_, { fields, otherDevice }) => {
    home.addDevice('other', otherDevice);
    const firstLamp = home.addDevice('first generation', { ...FIRST_GENERATION, ...fields });
    const newerLamp = home.addDevice('newer', fields);

    await addRoutineForHalfPastSix('first generation', 'newer');

    expect(firstLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 4 }) });
    expect(newerLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 6 }) });
  });
});

describe.each([
  ['a lamp of the first generation in Cairo', { fields: FIRST_GENERATION, inSummer: 3, inWinter: 4 }],
  ['a newer lamp in Cairo', { fields: {}, inSummer: 5, inWinter: 6 }],
])('%s', (_, { fields, inSummer, inWinter }) => {
  let lamp: TestDevice;
  let routine: Routine;
  beforeEach(async () => {
    lamp = home.addDevice('lamp', { ...fields, ...CAIRO });
    routine = await addRoutineForHalfPastSix('lamp');
    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: inSummer, minute: 30 }) });
  });

  describe('while the phone is in New York,', () => {
    beforeEach(async () => {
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

      expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: inSummer, minute: 45 }) });
    });
  });

  it('gets its routine again when summer time ends, but only once', async () => {
    createRoutine(createWakeupRoutine(['other lamp'], { id: 202 }));
    switchOffRoutine(createRoutine(createWakeupRoutine(['lamp'], { id: 203 })));
    await home.untilAnswered();
    lamp.takeCommands();

    startAppAt('2026-10-29T20:59Z'); // one minute before the change
    await home.pass(2 * ONE_HOUR);
    home.restartRoutineWorker();
    await home.pass(ONE_HOUR);

    expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: inWinter }) });
  });

  it('gets its routine again in winter if it has been out of reach since summer', async () => {
    home.setConnection('lamp', { status: 'unreachable' });
    startAppAt('2026-12-01');
    await home.pass(ONE_HOUR);

    home.setConnection('lamp');
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: inWinter }) });
  });
});

describe('a lamp of the first generation in Berlin', () => {
  const IN_SUMMER = { 201: wakeupRoutineCommands({ hour: 4 }) };
  const IN_WINTER = { 201: wakeupRoutineCommands({ hour: 5 }) };
  /** How many minutes the lamp's clock is behind the time in Berlin. All phones store it when they send routines. */
  const CLOCK_LAG_IN_WINTER = { clockLag: 60 };
  let lamp: TestDevice;
  let routine: Routine;
  beforeEach(async () => {
    lamp = home.addDevice('lamp', { ...FIRST_GENERATION, ...BERLIN });
    routine = await addRoutineForHalfPastSix('lamp');
    expect(lamp.stored).toEqual(IN_SUMMER);
  });

  // The app checks the clocks at 01:00 by the cloud's clock, because the phone's own clock may be wrong.
  it('gets its routine again when summer time ends, even if the phone’s clock is five minutes slow', async () => {
    startAppAt('2026-10-25T00:59Z', { timeOnPhone: '2026-10-25T00:54Z' });
    await home.pass(2 * ONE_MINUTE);

    expect(lamp.stored).toEqual(IN_WINTER);
  });

  it('gets its routine again even if it is just storing it when summer time ends', async () => {
    startAppAt('2026-10-25T00:59Z');
    lamp.onNext('put', () => {
      vi.setSystemTime('2026-10-25T01:00Z');
      // With each report of a lamp, the app checks its clock.
      home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', openSlotCount: 11 }));
    });
    queueUserChange('lamp', 201);
    await home.pass(ONE_MINUTE);

    expect(lamp.stored).toEqual(IN_WINTER);
  });

  it('also gets a routine again that another phone has created while this app was closed', async () => {
    lamp.fillSlot(202, wakeupRoutineCommands({ hour: 4 }));
    home.replaceSettingsInCloud({ routines: [routine, { ...routine, id: 202 }] });

    startAppAt('2026-12-01');
    await home.untilUpdated();

    expect(lamp.stored).toEqual({
      201: wakeupRoutineCommands({ hour: 5 }),
      202: wakeupRoutineCommands({ hour: 5 }),
    });
  });

  it('gets its routine again while the cloud is down if only this phone has the routine', async () => {
    noteUnsaved(routine, 'new');
    home.breakCloud();

    startAppAt('2026-12-01');
    await home.untilUpdated();

    expect(lamp.stored).toEqual(IN_WINTER);
  });

  it('keeps its routine if another phone has sent the winter time while this app was closed', async () => {
    lamp.fillSlot(201, wakeupRoutineCommands({ hour: 5 }));
    lamp.takeCommands();
    home.replaceSettingsInCloud({ devices: [{ ...home.record('lamp'), ...CLOCK_LAG_IN_WINTER }] });

    startAppAt('2026-12-01');
    await home.pass(ONE_HOUR);

    expect(lamp.takeCommands()).toEqual([]);
  });

  describe('if a phone with outdated time zones sends it the winter time in June,', () => {
    const sendWrongTime = () => {
      lamp.fillSlot(201, wakeupRoutineCommands({ hour: 5 }));
      home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', ...CLOCK_LAG_IN_WINTER }));
    };
    beforeEach(async () => {
      sendWrongTime();
      await home.untilUpdated();
    });

    it('gets the right time back', () => {
      expect(lamp.stored).toEqual(IN_SUMMER);
    });

    it('gets the right time back only once, so that the two phones don’t overwrite each other forever', async () => {
      sendWrongTime();
      lamp.takeCommands();
      await home.pass(ONE_HOUR);

      expect(lamp.takeCommands()).toEqual([]);
    });
  });
});

it('a newer lamp in Berlin gets nothing when summer time ends, because its clock is right', async () => {
  const lamp = home.addDevice('lamp', BERLIN);
  await addRoutineForHalfPastSix('lamp');
  lamp.takeCommands();

  startAppAt('2026-10-25T00:59Z');
  await home.pass(2 * ONE_HOUR);

  expect(lamp.takeCommands()).toEqual([]);
});

/** Sets the clocks of the cloud and the phone, and restarts the app. By default, the phone's clock is right. */
function startAppAt(time: string, { timeOnPhone = time } = {}): void {
  vi.setSystemTime(timeOnPhone);
  updateCloudTime(new Date(time).toUTCString(), Date.now());
  home.restartRoutineWorker();
}
