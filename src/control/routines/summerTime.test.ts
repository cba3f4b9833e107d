import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { updateCloudTime } from '#/core/cloudTime';
import { deviceActions } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { queueUserChange } from './slotQueue';
import { changeWithoutSaving } from './testing/changeWithoutSaving';
import { createRoutine, switchOffRoutine } from './testing/userRoutines';

// Lamps run routines by their own clocks. If summer time begins or ends at home, but not on a lamp's clock, the app sends
// the lamp its routines again. `routineTimes.test.ts` has the times for other time zones.
//
// The tests use a routine for 06:30 in Cairo. Egypt has had summer time since 2023, but no lamp there follows it: the
// clocks of the first generation show UTC, and newer ones have an older rule.

const FIRST_GENERATION = { hardwareRevision: '1' };
const CAIRO = { timeZoneName: 'Africa/Cairo', timezone: 'EET-2' };
const ONE_MINUTE_BEFORE_WINTER_TIME = '2026-10-29T20:59Z';

// For a lamp of the first generation, 06:30 is 03:30 in summer, and 04:30 in winter.
const IN_SUMMER = wakeupRoutineCommands({ hour: 3, minute: 30 });
const IN_WINTER = wakeupRoutineCommands({ hour: 4, minute: 30 });
/** What phones store after they have sent the winter time: how many minutes the lamp's clock is behind the time at home. */
const LAG_IN_WINTER = { clockLag: 120 };

const ONE_MINUTE = 60_000;
const ONE_HOUR = 60 * ONE_MINUTE;

let home: TestHome;
beforeEach(() => {
  home = openTestHome(); // in June
  home.startRoutineWorker();
});
afterEach(() => home.close());

/** Sets the clocks of the cloud and the phone, and restarts the app. By default, the phone's clock is right. */
function startAppAt(time: string, { timeOnPhone = time } = {}): void {
  vi.setSystemTime(timeOnPhone);
  updateCloudTime(new Date(time).toUTCString(), Date.now());
  home.restartRoutineWorker();
}

it.each([
  ['a lamp of the first generation', { fields: FIRST_GENERATION, hourInWinter: 4 }],
  ['a newer lamp', { fields: {}, hourInWinter: 6 }],
])('when summer time ends in Cairo, %s gets its routine again, once', async (_, row) => {
  const lamp = home.addDevice('lamp', { ...row.fields, ...CAIRO });
  createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6, minute: 30 }));
  // The lamp must not get these two.
  switchOffRoutine(createRoutine(createWakeupRoutine(['lamp'], { id: 202 })));
  createRoutine(createWakeupRoutine(['other lamp'], { id: 203 }));
  await home.untilAnswered();
  lamp.takeCommands();

  startAppAt(ONE_MINUTE_BEFORE_WINTER_TIME);
  await home.pass(2 * ONE_HOUR);
  home.restartRoutineWorker();
  await home.pass(ONE_HOUR);

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: row.hourInWinter, minute: 30 }) });
  const changes = lamp.takeCommands().filter((command) => command !== 'list');
  expect(changes).toEqual(['delete 201', 'put 201']);
});

it('when summer time ends in Berlin, a newer lamp gets nothing, because its clock is right', async () => {
  const lamp = home.addDevice('lamp', {
    timeZoneName: 'Europe/Berlin',
    timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
  });
  createRoutine(createWakeupRoutine(['lamp']));
  await home.untilAnswered();
  lamp.takeCommands();

  startAppAt('2026-10-25T00:59Z'); // one minute before the end of summer time
  await home.pass(2 * ONE_HOUR);

  expect(lamp.takeCommands()).toEqual([]);
});

describe('when summer time ends in Cairo, a lamp of the first generation', () => {
  let lamp: TestDevice;
  let routine: Routine;
  beforeEach(async () => {
    lamp = home.addDevice('lamp', { ...FIRST_GENERATION, ...CAIRO });
    routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6, minute: 30 }));
    await home.untilAnswered();
    expect(lamp.stored).toEqual({ 201: IN_SUMMER });
    lamp.takeCommands();
  });

  // The app checks the clocks at 21:00 UTC by the cloud's clock, because the phone's own clock may be wrong.
  it('gets its routine again at once, even if the phone’s clock is five minutes slow', async () => {
    startAppAt(ONE_MINUTE_BEFORE_WINTER_TIME, { timeOnPhone: '2026-10-29T20:54Z' });
    await home.pass(2 * ONE_MINUTE);

    expect(lamp.stored).toEqual({ 201: IN_WINTER });
  });

  it('gets its routine again even if it is just storing it', async () => {
    startAppAt(ONE_MINUTE_BEFORE_WINTER_TIME);
    lamp.onNext('put', () => {
      vi.setSystemTime('2026-10-29T21:00Z');
      // With each report of a lamp, the app checks its clock.
      home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', openSlotCount: 11 }));
    });
    queueUserChange('lamp', 201);
    await home.pass(ONE_MINUTE);

    expect(lamp.stored).toEqual({ 201: IN_WINTER });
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
      home.replaceSettingsInCloud({ devices: [{ ...home.record('lamp'), ...LAG_IN_WINTER }] });

      startAppAt('2026-12-01');
      await home.pass(ONE_HOUR);

      expect(lamp.takeCommands()).toEqual([]);
    });
  });
});

describe('if a phone with outdated time zones sends a lamp the winter time in June, the lamp', () => {
  let lamp: TestDevice;
  beforeEach(async () => {
    lamp = home.addDevice('lamp', { ...FIRST_GENERATION, ...CAIRO });
    createRoutine(createWakeupRoutine(['lamp'], { hour: 6, minute: 30 }));
    await home.untilAnswered();

    sendWinterTime();
    await home.untilUpdated();
  });

  function sendWinterTime(): void {
    lamp.fillSlot(201, IN_WINTER);
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', ...LAG_IN_WINTER }));
  }

  it('gets the right time back', () => {
    expect(lamp.stored).toEqual({ 201: IN_SUMMER });
  });

  it('gets the right time back only once, so that the two phones don’t overwrite each other forever', async () => {
    sendWinterTime();
    lamp.takeCommands();
    await home.pass(ONE_HOUR);

    expect(lamp.takeCommands()).toEqual([]);
  });
});
