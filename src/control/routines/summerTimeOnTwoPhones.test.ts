import { beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { TestDevice } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { changeWithoutSaving } from './testing/changeWithoutSaving';
import { CAIRO, FIRST_GENERATION } from './testing/lampClocks';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';
import { createRoutine } from './testing/userRoutines';

// When summer time ends, the first phone that notices it sends the lamps their routines again, and stores that it has done
// so. The other phones then have nothing to do.
//
// Each test begins in June, with a routine for 06:30 on a lamp in Cairo. The lamp's clock shows UTC.

const IN_SUMMER = wakeupRoutineCommands('03:30');
const IN_WINTER = wakeupRoutineCommands('04:30');
/** What phones store after they have sent the winter time: how many minutes the lamp's clock is behind the time at home. */
const LAG_IN_WINTER = { clockLag: 120 };

const ONE_HOUR = 3_600_000;

let home: RoutineHome;
let lamp: TestDevice;
let routine: Routine;
beforeEach(async () => {
  home = openRoutineHome();
  lamp = home.addDevice('lamp', { ...FIRST_GENERATION, ...CAIRO });
  routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6, minute: 30 }));
  await home.untilAnswered();
  expect(lamp.stored).toEqual({ 201: IN_SUMMER });
});

describe('if the app is closed from June to December, the lamp', () => {
  it('also gets a routine again that another phone has created in the meantime', async () => {
    lamp.fillSlot(202, IN_SUMMER);
    home.replaceSettingsInCloud({ routines: [routine, { ...routine, id: 202 }] });

    vi.setSystemTime('2026-12-01');
    home.restartRoutineWorker();
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: IN_WINTER, 202: IN_WINTER });
  });

  it('gets only unsaved routines again while the cloud is down', async () => {
    changeWithoutSaving(() => createRoutine({ ...routine, id: 202 }));
    await home.untilAnswered();
    home.breakCloud();

    vi.setSystemTime('2026-12-01');
    home.restartRoutineWorker();
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: IN_SUMMER, 202: IN_WINTER });
  });

  it('gets nothing again if another phone has already sent the winter time', async () => {
    lamp.fillSlot(201, IN_WINTER);
    home.replaceSettingsInCloud({ devices: [{ ...home.record('lamp'), ...LAG_IN_WINTER }] });
    lamp.takeCommands();

    vi.setSystemTime('2026-12-01');
    home.restartRoutineWorker();
    await home.pass(ONE_HOUR);

    expect(lamp.takeCommands()).toEqual([]);
  });
});

it('if a phone with outdated time zones sends the winter time in June, the lamp gets the right time back, but only once', async () => {
  const sendWinterTime = () => {
    lamp.fillSlot(201, IN_WINTER);
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', ...LAG_IN_WINTER }));
  };

  sendWinterTime();
  await home.untilUpdated();
  expect(lamp.stored).toEqual({ 201: IN_SUMMER });

  sendWinterTime(); // The two phones must not overwrite each other forever.
  await home.pass(ONE_HOUR);
  expect(lamp.stored).toEqual({ 201: IN_WINTER });
});
