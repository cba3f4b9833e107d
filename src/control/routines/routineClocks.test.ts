import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { updateCloudTime } from '#/core/cloudTime';
import { deviceActions } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { createRoutine, editRoutine } from './testing/userRoutines';

// Older lamps keep UTC, so the app converts the times of their routines from the home's time zone. This home is in
// Berlin, where 06:30 is 04:30 UTC in summer, and 05:30 UTC in winter.
const AT_4_30_UTC = { hour: 4, minute: 30 };
const AT_5_30_UTC = { hour: 5, minute: 30 };

/** Berlin's time zone, as lamps write it. */
const BERLIN = 'CET-1CEST,M3.5.0,M10.5.0/3';
/** The routine's number, and also the slot in which lamps store it. */
const ROUTINE = 201;

// The phone's own time zone makes no difference.
describe.each([
  'Europe/Berlin', // the home's time zone
  'Europe/Vienna', // another time zone with the same clock
  'America/New_York', // behind the home
  'Europe/Athens', // ahead of the home
])('on a phone in %s, a routine for 06:30 at home', (phoneTimeZone) => {
  let home: TestHome;
  let worker: RoutineQueueWorker;
  let utcLamp: TestDevice;
  let localLamp: TestDevice;
  let routine: Routine;
  beforeEach(async () => {
    vi.stubEnv('TZ', phoneTimeZone);
    home = openTestHome(); // on the first of June
    worker = new RoutineQueueWorker();
    utcLamp = home.addDevice('older', { hardwareRevision: '1', timezone: BERLIN }); // this revision keeps UTC
    localLamp = home.addDevice('newer', { hardwareRevision: '3' }); // this one keeps local time
    routine = createRoutine(createWakeupRoutine(['older', 'newer'], { id: ROUTINE, hour: 6, minute: 30 }));
    await home.untilAnswered();
  });
  afterEach(() => {
    worker.stop();
    home.close();
    vi.unstubAllEnvs();
  });

  it('is stored as 04:30 by the lamp that keeps UTC, in summer', () => {
    expect(utcLamp.stored).toEqual({ [ROUTINE]: wakeupRoutineCommands(AT_4_30_UTC) });
  });

  it('is stored as 06:30 by the lamp that keeps local time', () => {
    expect(localLamp.stored).toEqual({ [ROUTINE]: wakeupRoutineCommands({ hour: 6, minute: 30 }) });
  });

  it('runs an hour later if the user moves it to 07:30', async () => {
    editRoutine(routine, { hour: 7 });
    await home.untilAnswered();
    expect(utcLamp.stored).toEqual({ [ROUTINE]: wakeupRoutineCommands(AT_5_30_UTC) });
  });

  // An older app may have converted the routine from the time zone of its phone, which was in another place.
  it('is corrected if an older app has sent it from Bogotá', async () => {
    const AT_6_30_IN_BOGOTA = { hour: 11, minute: 30 }; // in UTC
    utcLamp.fillSlot(ROUTINE, wakeupRoutineCommands(AT_6_30_IN_BOGOTA));
    noteTimeZoneOfLastSender({ timeZone: 'America/Bogota', utcOffset: -5 * 60 });

    await home.pass(5000);

    expect(utcLamp.stored).toEqual({ [ROUTINE]: wakeupRoutineCommands(AT_4_30_UTC) });
  });

  // The app checks its lamps at :00, :15, :30 and :45. These tests last from 00:50 to 01:04 UTC, so the only check is
  // the one at 01:00.
  describe('when the clocks go back at 01:00 UTC', () => {
    const FOURTEEN_MINUTES = 14 * 60_000;

    it('is sent again to the lamp that keeps UTC', async () => {
      restartApp({ at: '00:50:00' });
      await home.pass(FOURTEEN_MINUTES);
      expect(utcLamp.stored).toEqual({ [ROUTINE]: wakeupRoutineCommands(AT_5_30_UTC) });
    });

    // When this phone shows 01:00:00, it is only 00:59:55. A check at that moment would be too early to see the change.
    it('is also sent again if the phone’s clock is five seconds fast', async () => {
      restartApp({ at: '00:50:00', phoneShows: '00:50:05' });
      await home.pass(FOURTEEN_MINUTES);
      expect(utcLamp.stored).toEqual({ [ROUTINE]: wakeupRoutineCommands(AT_5_30_UTC) });
    });

    it('is not sent again to the lamp that keeps local time', async () => {
      localLamp.takeCommands();
      restartApp({ at: '00:50:00' });
      await home.pass(FOURTEEN_MINUTES);
      expect(localLamp.takeCommands()).toEqual([]);
    });
  });

  /** Notes the time zone from which an app has converted the routine, as apps do after they have sent it. */
  function noteTimeZoneOfLastSender(clock: { timeZone: string; utcOffset: number }): void {
    const update = { localDeviceId: 'older', routineClocks: { [ROUTINE]: clock } };
    home.store.dispatch(deviceActions.updateDevice(update));
  }

  /** Restarts the app in the night in which the clocks go back. Both times are in UTC. The cloud's clock is right. */
  function restartApp({ at, phoneShows = at }: { at: string; phoneShows?: string }): void {
    worker.stop();
    vi.setSystemTime(new Date(`2026-10-25T${phoneShows}Z`));
    updateCloudTime(new Date(`2026-10-25T${at}Z`).toUTCString(), Date.now());
    worker = new RoutineQueueWorker();
  }
});
