import { beforeEach, describe, expect, it, vi } from 'vitest';
import { updateCloudTime } from '#/core/cloudTime';
import { deviceActions } from '#/devices/devicesSlice';
import type { TestDevice } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { queueUserChange } from './slotQueue';
import { BERLIN, CAIRO, FIRST_GENERATION } from './testing/lampClocks';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';
import { createRoutine, switchOffRoutine } from './testing/userRoutines';

// Lamps run routines by their own clocks, which `lampClocks.ts` explains. If summer time ends at home, but not on a lamp's
// clock, the app sends the lamp its routines again.
//
// Most tests use a routine for 06:30 in Cairo, which has summer time. No lamp's clock there follows it.

const ONE_MINUTE_BEFORE_WINTER_TIME = '2026-10-29T20:59Z';

const ONE_MINUTE = 60_000;
const ONE_HOUR = 60 * ONE_MINUTE;

let home: RoutineHome;
beforeEach(() => {
  home = openRoutineHome(); // in June
});

/** Sets the clocks of the cloud and the phone, and restarts the app. By default, the phone's clock is right. */
function startAppAt(time: string, { timeOnPhone = time } = {}): void {
  vi.setSystemTime(timeOnPhone);
  updateCloudTime(new Date(time).toUTCString(), Date.now());
  home.restartRoutineWorker();
}

it.each([
  ['a lamp of the first generation', { fields: FIRST_GENERATION, time: '04:30' }],
  ['a newer lamp', { fields: {}, time: '06:30' }],
])('when summer time ends in Cairo, %s gets its routine once more', async (_, { fields, time }) => {
  const lamp = home.addDevice('lamp', { ...fields, ...CAIRO });
  createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6, minute: 30 }));
  await home.untilAnswered();
  lamp.takeCommands();

  startAppAt(ONE_MINUTE_BEFORE_WINTER_TIME);
  await home.pass(2 * ONE_MINUTE);
  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands(time) });

  await home.pass(2 * ONE_HOUR);
  home.restartRoutineWorker();
  await home.pass(ONE_HOUR);
  expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
});

it('when summer time ends in Cairo, a lamp gets nothing for routines that are switched off or for another lamp', async () => {
  const lamp = home.addDevice('lamp', CAIRO);
  switchOffRoutine(createRoutine(createWakeupRoutine(['lamp'], { id: 201 })));
  createRoutine(createWakeupRoutine(['other lamp'], { id: 202 }));
  await home.untilAnswered();
  lamp.takeCommands();

  startAppAt(ONE_MINUTE_BEFORE_WINTER_TIME);
  await home.pass(ONE_HOUR);

  expect(lamp.takeCommands()).toEqual([]);
});

it('when summer time ends in Berlin, a newer lamp gets nothing, because its clock is right', async () => {
  const lamp = home.addDevice('lamp', BERLIN);
  createRoutine(createWakeupRoutine(['lamp']));
  await home.untilAnswered();
  lamp.takeCommands();

  startAppAt('2026-10-25T00:59Z'); // one minute before the end of summer time
  await home.pass(2 * ONE_HOUR);

  expect(lamp.takeCommands()).toEqual([]);
});

describe('a lamp in Cairo gets its routine again when summer time ends,', () => {
  const IN_WINTER = wakeupRoutineCommands('04:30');
  let lamp: TestDevice;
  beforeEach(async () => {
    lamp = home.addDevice('lamp', { ...FIRST_GENERATION, ...CAIRO });
    createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6, minute: 30 }));
    await home.untilAnswered();
  });

  // The app checks the clocks at 21:00 UTC by the cloud's clock, because the phone's own clock may be wrong.
  it('at once, even if the phone’s clock is five minutes slow', async () => {
    startAppAt(ONE_MINUTE_BEFORE_WINTER_TIME, { timeOnPhone: '2026-10-29T20:54Z' });
    await home.pass(2 * ONE_MINUTE);

    expect(lamp.stored).toEqual({ 201: IN_WINTER });
  });

  it('even if it is just storing it', async () => {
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

  it('even if it is out of reach until December', async () => {
    home.setConnection('lamp', { status: 'unreachable' });
    startAppAt('2026-12-01');
    await home.pass(ONE_HOUR);

    home.setConnection('lamp');
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: IN_WINTER });
  });
});
