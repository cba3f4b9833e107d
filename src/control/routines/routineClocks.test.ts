import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { BERLIN, PHONE_TIME_ZONES } from './testing/timeZones';
import { createRoutine, editRoutine } from './testing/userRoutines';

// Older lamps keep UTC, so the app converts the times of their routines. This home is in Berlin, where clocks are two
// hours ahead of UTC in summer.

// The phone's own time zone makes no difference.
describe.each(PHONE_TIME_ZONES)('on a phone in %s, a routine for 06:30 at home', (phoneTimeZone) => {
  let home: TestHome;
  let worker: RoutineQueueWorker;
  let olderLamp: TestDevice;
  let newerLamp: TestDevice;
  let routine: Routine;
  beforeEach(async () => {
    vi.stubEnv('TZ', phoneTimeZone);
    home = openTestHome(); // in June
    worker = new RoutineQueueWorker();
    olderLamp = home.addDevice('older', { hardwareRevision: '1', timezone: BERLIN });
    newerLamp = home.addDevice('newer', { hardwareRevision: '3' });
    routine = createRoutine(createWakeupRoutine(['older', 'newer'], { id: 201, hour: 6, minute: 30 }));
    await home.untilAnswered();
  });
  afterEach(() => {
    worker.stop();
    home.close();
    vi.unstubAllEnvs();
  });

  it('is stored as 04:30 by an older lamp', () => {
    expect(olderLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 4, minute: 30 }) });
  });

  it('is stored as 06:30 by a newer lamp', () => {
    expect(newerLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 6, minute: 30 }) });
  });

  it('is stored as 05:30 by an older lamp if the user moves it to 07:30', async () => {
    editRoutine(routine, { hour: 7 });
    await home.untilAnswered();

    expect(olderLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 5, minute: 30 }) });
  });

  // Older apps convert routines from the time zone of their phone. In Bogotá, 06:30 is 11:30 UTC.
  it('is corrected from 11:30 to 04:30 if an older app in Bogotá has sent it to an older lamp', async () => {
    olderLamp.fillSlot(201, wakeupRoutineCommands({ hour: 11, minute: 30 }));
    const convertedFrom = { timeZone: 'America/Bogota', utcOffset: -5 * 60 };
    const update = { localDeviceId: 'older', routineClocks: { 201: convertedFrom } };
    home.store.dispatch(deviceActions.updateDevice(update));

    await home.pass(5000);

    expect(olderLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 4, minute: 30 }) });
  });
});
