import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { updateCloudTime } from '#/core/cloudTime';
import { deviceActions } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { queueUserChange } from './slotQueue';
import { createRoutine, noteUnsaved, switchOffRoutine } from './testing/userRoutines';

// Lamps run routines by their own clocks, see `routineTimes.test.ts`. If a lamp's clock doesn't change together with the
// time at home, its routines have to be sent again. In these tests, the home is in a zone with summer time, and the
// routine 201 is for 06:30.

const ONE_MINUTE = 60_000;
const ONE_HOUR = 60 * ONE_MINUTE;
const FIRST_GENERATION = { hardwareRevision: '1' };
const BERLIN = { timeZoneName: 'Europe/Berlin', timezone: 'CET-1CEST,M3.5.0,M10.5.0/3' };
/** Egypt has had summer time since 2023, which this rule lacks. So the clocks of newer lamps never change. */
const CAIRO = { timeZoneName: 'Africa/Cairo', timezone: 'EET-2' };

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome(); // in June
  home.startRoutineWorker();
});
afterEach(() => home.close());

/** Adds a lamp, creates the routine, and waits until the lamp has stored it. */
async function addLampWithRoutine(fields: Parameters<TestHome['addDevice']>[1]): Promise<Routine> {
  lamp = home.addDevice('lamp', fields);
  const routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6, minute: 30 }));
  await home.untilAnswered();
  return routine;
}

/** Sets the clocks of the cloud and the phone, and restarts the app. By default, the phone's clock is right. */
function startAppAt(time: string, { timeOnPhone = time } = {}): void {
  vi.setSystemTime(timeOnPhone);
  updateCloudTime(new Date(time).toUTCString(), Date.now());
  home.restartRoutineWorker();
}

describe.each([
  [
    'a lamp of the first generation in Cairo, whose clock shows UTC,',
    { fields: FIRST_GENERATION, hourInSummer: 3, hourInWinter: 4 },
  ],
  [
    'a newer lamp in Cairo, whose clock has no summer time,',
    { fields: {}, hourInSummer: 5, hourInWinter: 6 },
  ],
])('%s', (_, { fields, hourInSummer, hourInWinter }) => {
  const IN_SUMMER = { 201: wakeupRoutineCommands({ hour: hourInSummer, minute: 30 }) };
  const IN_WINTER = { 201: wakeupRoutineCommands({ hour: hourInWinter, minute: 30 }) };
  const BEFORE_WINTER = '2026-10-29T20:59Z'; // one minute before the end of summer time
  beforeEach(async () => {
    await addLampWithRoutine({ ...fields, ...CAIRO });
    expect(lamp.stored).toEqual(IN_SUMMER);
    lamp.takeCommands();
  });

  it('gets its routine again when summer time ends', async () => {
    startAppAt(BEFORE_WINTER);
    await home.pass(2 * ONE_HOUR);

    expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
    expect(lamp.stored).toEqual(IN_WINTER);
  });

  it('doesn’t get its routine a second time after a restart of the app', async () => {
    startAppAt(BEFORE_WINTER);
    await home.pass(2 * ONE_HOUR);
    lamp.takeCommands();

    home.restartRoutineWorker();
    await home.pass(ONE_HOUR);

    expect(lamp.takeCommands()).toEqual([]);
  });

  it('gets neither routines that are switched off nor those of other lamps', async () => {
    switchOffRoutine(createRoutine(createWakeupRoutine(['lamp'], { id: 202 })));
    createRoutine(createWakeupRoutine(['other lamp'], { id: 203 }));
    await home.untilAnswered();
    lamp.takeCommands();

    startAppAt(BEFORE_WINTER);
    await home.pass(2 * ONE_HOUR);

    expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
  });

  it('gets its routine again in winter if it has been out of reach since summer', async () => {
    home.setConnection('lamp', { status: 'unreachable' });
    startAppAt('2026-12-01');
    await home.pass(ONE_HOUR);

    home.setConnection('lamp');
    await home.untilUpdated();

    expect(lamp.stored).toEqual(IN_WINTER);
  });
});

// 06:30 in Berlin is 04:30 UTC in summer, and 05:30 UTC in winter.
describe('a lamp of the first generation in Berlin', () => {
  const IN_WINTER = { 201: wakeupRoutineCommands({ hour: 5, minute: 30 }) };
  let routine: Routine;
  beforeEach(async () => {
    routine = await addLampWithRoutine({ ...FIRST_GENERATION, ...BERLIN });
    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 4, minute: 30 }) });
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
    lamp.fillSlot(202, wakeupRoutineCommands({ hour: 4, minute: 30 }));
    home.replaceSettingsInCloud({ routines: [routine, { ...routine, id: 202 }] });

    startAppAt('2026-12-01');
    await home.untilUpdated();

    expect(lamp.stored).toEqual({
      201: wakeupRoutineCommands({ hour: 5, minute: 30 }),
      202: wakeupRoutineCommands({ hour: 5, minute: 30 }),
    });
  });

  it('gets its routine again while the cloud is down if only this phone has the routine', async () => {
    noteUnsaved('routines', 201, 'new');
    home.breakCloud();

    startAppAt('2026-12-01');
    await home.untilUpdated();

    expect(lamp.stored).toEqual(IN_WINTER);
  });

  it('keeps its routine if another phone has sent the winter time while this app was closed', async () => {
    lamp.fillSlot(201, wakeupRoutineCommands({ hour: 5, minute: 30 }));
    lamp.takeCommands();
    // The other phone has also stored how many minutes the lamp's clock is behind the time in Berlin.
    home.replaceSettingsInCloud({ devices: [{ ...home.record('lamp'), clockLag: 60 }] });

    startAppAt('2026-12-01');
    await home.pass(ONE_HOUR);

    expect(lamp.takeCommands()).toEqual([]);
  });
});

it('a newer lamp in Berlin gets nothing when summer time ends, because its clock is right', async () => {
  await addLampWithRoutine(BERLIN);
  lamp.takeCommands();

  startAppAt('2026-10-25T00:59Z');
  await home.pass(2 * ONE_HOUR);

  expect(lamp.takeCommands()).toEqual([]);
});
