import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { updateCloudTime } from '#/core/cloudTime';
import { deviceActions } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { wakeup, wakeupCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { createRoutine, editRoutine } from './testing/userRoutines';

// Older lamps keep UTC, so the app converts the times of their routines from the home's time zone. This home is in
// Berlin, which is two hours ahead of UTC in summer, and one hour in winter.

describe.each([
  ['the home’s time zone', 'Europe/Berlin'],
  ['a time zone with the same clock', 'Europe/Vienna'],
  ['a time zone behind the home’s', 'America/New_York'],
  ['a time zone ahead of the home’s', 'Europe/Athens'],
])('on a phone in %s (%s), a routine for 06:30 at home', (_, phoneTimeZone) => {
  let home: TestHome;
  let worker: RoutineQueueWorker;
  let utcLamp: TestDevice;
  let localLamp: TestDevice;
  let routine: Routine;
  beforeEach(async () => {
    vi.stubEnv('TZ', phoneTimeZone);
    home = openTestHome(); // on the first of June
    worker = new RoutineQueueWorker();
    const timezone = 'CET-1CEST,M3.5.0,M10.5.0/3'; // how lamps write Berlin's time zone
    utcLamp = home.addDevice('older', { hardwareRevision: '1', timezone }); // this revision keeps UTC
    localLamp = home.addDevice('newer', { hardwareRevision: '3' }); // this one keeps local time
    routine = createRoutine(wakeup(['older', 'newer'], { id: 201, hour: 6, minute: 30 }));
    await home.untilAnswered();
  });
  afterEach(() => {
    worker.stop();
    home.close();
    vi.unstubAllEnvs();
  });

  it('runs at 04:30 UTC in summer', () => {
    expect(utcLamp.stored).toEqual({ 201: wakeupCommands({ hour: 4, minute: 30 }) });
  });

  it('runs an hour later if the user moves it to 07:30', async () => {
    editRoutine(routine, { hour: 7 });
    await home.untilAnswered();
    expect(utcLamp.stored).toEqual({ 201: wakeupCommands({ hour: 5, minute: 30 }) });
  });

  it('is corrected if an older app on a phone in Bogotá has converted it from the time there', async () => {
    utcLamp.fillSlot(201, wakeupCommands({ hour: 11, minute: 30 })); // Bogotá is five hours behind UTC
    const noteOfOlderApp = { 201: { timeZone: 'America/Bogota', utcOffset: -300 } };
    const update = { localDeviceId: 'older', routineClocks: noteOfOlderApp };
    home.store.dispatch(deviceActions.updateDevice(update));
    await home.pass(5000);

    expect(utcLamp.stored).toEqual({ 201: wakeupCommands({ hour: 4, minute: 30 }) });
  });

  describe('when the clocks go back at 01:00 UTC', () => {
    beforeEach(async () => {
      localLamp.takeCommands();
      // The run ends at 01:04, so only the app's check at 01:00 can correct the lamp.
      await runAppOnFastPhone({ from: '2026-10-25T00:50:00Z', minutes: 14 });
    });

    it('is sent again to the lamp that keeps UTC', () => {
      expect(utcLamp.stored).toEqual({ 201: wakeupCommands({ hour: 5, minute: 30 }) });
    });

    it('is not sent again to the lamp that keeps local time', () => {
      expect(localLamp.takeCommands()).toEqual([]);
    });
  });

  /**
   * Restarts the app on a phone whose clock is five seconds fast. The app checks the lamps at every full quarter of an
   * hour. By the phone's clock, it would do so five seconds before the clocks go back, and miss the change.
   */
  async function runAppOnFastPhone({ from, minutes }: { from: string; minutes: number }): Promise<void> {
    vi.setSystemTime(new Date(from));
    const cloudTime = new Date(Date.now() - 5000);
    updateCloudTime(cloudTime.toUTCString(), Date.now());
    worker.stop();
    worker = new RoutineQueueWorker();
    await home.pass(minutes * 60_000);
  }
});
