import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { updateCloudTime } from '#/core/cloudTime';
import { deviceActions } from '#/devices/devicesSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { queueUserChange } from './slotQueue';
import { createRoutine, noteUnsaved } from './testing/userRoutines';

// Lamps run routines by their own clocks, some of which ignore the end of summer time (see `routineTimes`). So these lamps
// have to get their routines again with another time.

const FIRST_GENERATION = { hardwareRevision: '1' };
const BERLIN = { timeZoneName: 'Europe/Berlin', timezone: 'CET-1CEST,M3.5.0,M10.5.0/3' };
const CAIRO = { timeZoneName: 'Africa/Cairo', timezone: 'EET-2' }; // lacks the summer time that Egypt has had since 2023

const ONE_HOUR = 3_600_000;

let home: TestHome;
beforeEach(() => {
  home = openTestHome(); // in June
  home.startRoutineWorker();
});
afterEach(async () => {
  await home.close();
  vi.unstubAllEnvs();
});

async function addRoutineForHalfPastSix(): Promise<void> {
  createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6, minute: 30 }));
  await home.untilAnswered();
}

function startAppAt(time: string, { minutesThatPhoneIsSlow = 0 } = {}): void {
  const phoneTime = Date.parse(time) - 60_000 * minutesThatPhoneIsSlow;
  vi.setSystemTime(phoneTime);
  updateCloudTime(new Date(time).toUTCString(), phoneTime);
  home.startRoutineWorker();
}

describe.each([
  ['a lamp of the first generation in Cairo', { fields: FIRST_GENERATION, summer: 3, winter: 4 }],
  ['a newer lamp in Cairo', { fields: {}, summer: 5, winter: 6 }],
])('%s', (_, { fields, summer, winter }) => {
  let lamp: TestDevice;
  beforeEach(() => {
    vi.stubEnv('TZ', 'Africa/Cairo');
    lamp = home.addDevice('lamp', { ...fields, ...CAIRO });
  });

  it('gets its routine again when summer time ends, but only once', async () => {
    const isOff = createWakeupRoutine(['lamp'], { id: 202, isEnabled: false });
    const isForOtherLamp = createWakeupRoutine(['other lamp'], { id: 203 });
    for (const routine of [isOff, isForOtherLamp]) home.store.dispatch(routineActions.addRoutine(routine));
    await addRoutineForHalfPastSix();
    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: summer }) });
    lamp.takeCommands();

    startAppAt('2026-10-29T20:59Z'); // one minute before the change
    await home.pass(2 * ONE_HOUR);
    home.startRoutineWorker();
    await home.pass(ONE_HOUR);

    expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: winter }) });
  });

  it('gets its routine again in winter if it has been out of reach since summer', async () => {
    await addRoutineForHalfPastSix();
    home.connect(lamp, { status: 'unreachable' });
    startAppAt('2026-12-01');
    await home.pass(ONE_HOUR);

    home.connect(lamp);
    await home.pass(5000);

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: winter }) });
  });
});

describe('a lamp of the first generation in Berlin', () => {
  const IN_SUMMER = { 201: wakeupRoutineCommands({ hour: 4 }) };
  const IN_WINTER = { 201: wakeupRoutineCommands({ hour: 5 }) };
  let lamp: TestDevice;
  beforeEach(async () => {
    lamp = home.addDevice('lamp', { ...FIRST_GENERATION, ...BERLIN });
    await addRoutineForHalfPastSix();
    expect(lamp.stored).toEqual(IN_SUMMER);
  });

  // The app checks the clocks at 01:00 by the cloud's clock, because the phone's own clock may be wrong.
  it('gets its routine again when summer time ends, even if the phone’s clock is five minutes slow', async () => {
    startAppAt('2026-10-25T00:59Z', { minutesThatPhoneIsSlow: 5 });
    await home.pass(2 * 60_000);

    expect(lamp.stored).toEqual(IN_WINTER);
  });

  it('gets its routine again even if it is just storing it when summer time ends', async () => {
    startAppAt('2026-10-25T00:59Z');
    lamp.onNext('put', () => {
      vi.setSystemTime('2026-10-25T01:00Z');
      // With each change of a lamp, the app checks its clock.
      home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', name: 'Hall' }));
    });
    queueUserChange('lamp', 201);
    await home.pass(60_000);

    expect(lamp.stored).toEqual(IN_WINTER);
  });

  it('also gets a routine again that another phone has created while this app was closed', async () => {
    const routine = home.store.getState().routines[201]!;
    lamp.fillSlot(202, wakeupRoutineCommands({ hour: 4 }));
    const routines = [routine, { ...routine, id: 202 }];
    home.replaceSettingsInCloud({ routines });

    startAppAt('2026-12-01');
    await home.pass(5000);

    expect(lamp.stored).toEqual({ ...IN_WINTER, 202: wakeupRoutineCommands({ hour: 5 }) });
  });

  it('keeps its routine if another phone has sent the new time while this app was closed', async () => {
    lamp.fillSlot(201, wakeupRoutineCommands({ hour: 5 }));
    lamp.takeCommands();
    home.replaceSettingsInCloud({ devices: [{ ...home.record('lamp'), clockLag: 60 }] });

    startAppAt('2026-12-01');
    await home.pass(ONE_HOUR);

    expect(lamp.takeCommands()).toEqual([]);
  });

  it('gets its routine again while the cloud is down if only this phone has the routine', async () => {
    noteUnsaved(home.store.getState().routines[201]!, 'new');
    home.breakCloud();

    startAppAt('2026-12-01');
    await home.pass(5000);

    expect(lamp.stored).toEqual(IN_WINTER);
  });

  it('gets the right time back, but only once, if a phone with outdated time zones has sent a wrong one', async () => {
    const sendWrongTime = () => {
      lamp.fillSlot(201, wakeupRoutineCommands({ hour: 5 }));
      home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', clockLag: 60 }));
    };
    sendWrongTime();
    await home.pass(5000);
    expect(lamp.stored).toEqual(IN_SUMMER);

    // Otherwise, the two phones would overwrite each other forever.
    sendWrongTime();
    lamp.takeCommands();
    await home.pass(ONE_HOUR);
    expect(lamp.takeCommands()).toEqual([]);
  });
});

it('a newer lamp in Berlin gets nothing when summer time ends, because its clock is right', async () => {
  const lamp = home.addDevice('lamp', BERLIN);
  await addRoutineForHalfPastSix();
  lamp.takeCommands();

  startAppAt('2026-10-25T00:59Z');
  await home.pass(2 * ONE_HOUR);

  expect(lamp.takeCommands()).toEqual([]);
});
