import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { updateCloudTime } from '#/core/cloudTime';
import { openTestHome, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { BERLIN, PHONE_TIME_ZONES } from './testing/timeZones';
import { createRoutine } from './testing/userRoutines';

// Older lamps keep UTC. At 06:30 in Berlin, it is 04:30 UTC in summer, and 05:30 UTC in winter. So when summer time
// ends, at 01:00 UTC, the app has to send the routines of older lamps again.

// The phone's own time zone makes no difference.
describe.each(PHONE_TIME_ZONES)('on a phone in %s, when summer time ends in Berlin,', (phoneTimeZone) => {
  let home: TestHome;
  let worker: RoutineQueueWorker;
  beforeEach(() => {
    vi.stubEnv('TZ', phoneTimeZone);
    home = openTestHome(); // in June
    worker = new RoutineQueueWorker();
  });
  afterEach(() => {
    worker.stop();
    home.close();
    vi.unstubAllEnvs();
  });

  it('an older lamp gets the new time of its routine', async () => {
    const lamp = await addLampWithRoutine({ hardwareRevision: '1', timezone: BERLIN });
    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 4, minute: 30 }) });

    await endSummerTime();

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 5, minute: 30 }) });
  });

  // The app checks the routines at 01:00 by the cloud's clock, because the phone's own clock may be wrong.
  it('an older lamp gets the new time even if the phone’s clock is five minutes fast', async () => {
    const lamp = await addLampWithRoutine({ hardwareRevision: '1', timezone: BERLIN });

    await endSummerTime({ minutesThatPhoneIsFast: 5 });

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 5, minute: 30 }) });
  });

  it('a newer lamp gets nothing, because it keeps local time', async () => {
    const lamp = await addLampWithRoutine({ hardwareRevision: '3' });
    lamp.takeCommands();

    await endSummerTime();

    expect(lamp.takeCommands()).toEqual([]);
  });

  async function addLampWithRoutine(fields: { hardwareRevision: string; timezone?: string }) {
    const lamp = home.addDevice('lamp', fields);
    createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6, minute: 30 }));
    await home.untilAnswered();
    return lamp;
  }

  /** Starts the app at 00:59 UTC in the night in which summer time ends, and keeps it open until 01:01. */
  async function endSummerTime({ minutesThatPhoneIsFast = 0 } = {}): Promise<void> {
    worker.stop();
    const phoneTime = Date.UTC(2026, 9, 25, 0, 59 + minutesThatPhoneIsFast); // October is 9
    vi.setSystemTime(phoneTime);
    updateCloudTime('Sun, 25 Oct 2026 00:59:00 GMT', phoneTime);
    worker = new RoutineQueueWorker();
    await home.pass(2 * 60_000);
  }
});
