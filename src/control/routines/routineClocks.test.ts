import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { updateCloudTime } from '#/core/cloudTime';
import { deviceActions } from '#/devices/devicesSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { wakeup } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { createRoutine, editRoutine } from './testing/userRoutines';

describe.each(['Europe/Berlin', 'Europe/Vienna', 'America/New_York', 'Europe/Athens'])(
  'on a phone in %s, a routine of a lamp that keeps UTC',
  (timeZone) => {
    let home: TestHome;
    let worker: RoutineQueueWorker;
    /** A lamp in a home in Central Europe. In summer, 06:30 is 04:30 UTC there. */
    let utcLamp: TestDevice;
    let localLamp: TestDevice;
    let routine: Routine;
    beforeEach(async () => {
      vi.stubEnv('TZ', timeZone);
      home = openTestHome();
      worker = new RoutineQueueWorker();
      utcLamp = home.addDevice('old', { hardwareRevision: '1', timezone: 'CET-1CEST,M3.5.0,M10.5.0/3' });
      localLamp = home.addDevice('new', { hardwareRevision: '3' });
      routine = createRoutine(wakeup(['old', 'new'], { hour: 6, minute: 30 }));
      await home.untilAnswered();
    });
    afterEach(() => {
      worker.stop();
      home.close();
      vi.unstubAllEnvs();
    });

    it('runs by the home’s clock', async () => {
      expect(utcLamp.stored[201]).toMatch(/^C 30 4 /);

      editRoutine(routine, { hour: 7 });
      await home.untilAnswered();
      expect(utcLamp.stored[201]).toMatch(/^C 30 5 /);
    });

    it('is corrected if an older app has sent it with the time of another place', async () => {
      utcLamp.fillSlot(201, 'C 30 11 * * 0,1,2,3,4;s 1;');
      const routineClocks = { 201: { timeZone: 'America/Bogota', utcOffset: -300 } };
      home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'old', routineClocks }));
      await home.pass(5000);

      expect(utcLamp.stored[201]).toMatch(/^C 30 4 /);
    });

    it('is sent again when the clocks go back, but not to lamps that keep local time', async () => {
      localLamp.takeCommands();
      // The clocks go back at 01:00 UTC. The phone's clock is five seconds fast.
      vi.setSystemTime(new Date('2026-10-25T00:50:00Z'));
      updateCloudTime(new Date(Date.now() - 5000).toUTCString(), Date.now());
      await home.pass(20 * 60_000);

      expect(utcLamp.stored[201]).toMatch(/^C 30 5 /);
      expect(localLamp.takeCommands()).toEqual([]);
    });
  },
);
