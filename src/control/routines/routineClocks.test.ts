import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { updateCloudTime } from '#/core/cloudTime';
import { deviceActions } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { createRoutine, editRoutine } from './testing/userRoutines';

// Newer lamps keep local time. Older ones keep UTC, so the app converts the times of their routines. This home is in
// Berlin, where 06:30 is 04:30 UTC in summer, and 05:30 UTC in winter. The phone's own time zone makes no difference.

/** Berlin's time zone, as lamps write it. */
const BERLIN = 'CET-1CEST,M3.5.0,M10.5.0/3';

describe.each([
  'Europe/Berlin',
  'Europe/Vienna', // the same time as in Berlin
  'America/New_York',
  'Europe/Athens',
])('if the user adds a routine for 06:30 in summer on a phone in %s,', (phoneTimeZone) => {
  let home: TestHome;
  let olderLamp: TestDevice;
  let newerLamp: TestDevice;
  let routine: Routine;
  beforeEach(async () => {
    vi.stubEnv('TZ', phoneTimeZone);
    home = openTestHome(); // in June
    home.startRoutineWorker();
    olderLamp = home.addDevice('older', { hardwareRevision: '1', timezone: BERLIN });
    newerLamp = home.addDevice('newer', { hardwareRevision: '3' });
    routine = createRoutine(createWakeupRoutine(['older', 'newer'], { id: 201, hour: 6, minute: 30 }));
    await home.untilAnswered();
  });
  afterEach(async () => {
    await home.close();
    vi.unstubAllEnvs();
  });

  it('a newer lamp runs it at 06:30, and an older one at 04:30 UTC', () => {
    expect(newerLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 6, minute: 30 }) });
    expect(olderLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 4, minute: 30 }) });
  });

  it('an older lamp runs it at 05:30 UTC after the user has changed it to 07:30', async () => {
    editRoutine(routine, { hour: 7 });
    await home.untilAnswered();

    expect(olderLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 5, minute: 30 }) });
  });

  it('an older lamp gets the right time back after an old version of the app has sent a wrong one', async () => {
    // That app runs on a phone in Bogotá. It takes 06:30 for the time there, and reports that.
    olderLamp.fillSlot(201, wakeupRoutineCommands({ hour: 11, minute: 30 }));
    const routineClocks = { 201: { timeZone: 'America/Bogota', utcOffset: -5 * 60 } };
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'older', routineClocks }));
    expect(olderLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 11, minute: 30 }) });

    await home.pass(5000);

    expect(olderLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 4, minute: 30 }) });
  });

  describe('when summer time ends,', () => {
    /** Starts the app at 00:59 UTC, one minute before the end of summer time, and keeps it open until 01:01. */
    async function endSummerTime({ minutesThatPhoneIsFast = 0 } = {}): Promise<void> {
      const phoneTime = Date.UTC(2026, 9, 25, 0, 59 + minutesThatPhoneIsFast); // October is 9
      vi.setSystemTime(phoneTime);
      updateCloudTime('Sun, 25 Oct 2026 00:59:00 GMT', phoneTime);
      home.startRoutineWorker();
      await home.pass(2 * 60_000);
    }

    it('an older lamp runs it at 05:30 UTC', async () => {
      await endSummerTime();
      expect(olderLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 5, minute: 30 }) });
    });

    // The app checks the routines at 01:00 by the cloud's clock, because the phone's own clock may be wrong.
    it('an older lamp runs it at 05:30 UTC even if the phone’s clock is five minutes fast', async () => {
      await endSummerTime({ minutesThatPhoneIsFast: 5 });
      expect(olderLamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 5, minute: 30 }) });
    });

    it('a newer lamp gets nothing, because it keeps local time', async () => {
      newerLamp.takeCommands();
      await endSummerTime();
      expect(newerLamp.takeCommands()).toEqual([]);
    });
  });
});
