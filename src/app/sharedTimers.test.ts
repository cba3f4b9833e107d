import { setTimeout as sleep } from 'node:timers/promises';
import { beforeEach, describe, expect, it } from 'vitest';
import type { Timer } from '#/devices/schedules/timersSlice';
import { createTimer } from './testing/newRecords';
import {
  cloud,
  home,
  type Phone,
  settingsInCloud,
  shortTimeouts,
  startPhone,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';
import { homeInCloud, homeOf } from './testing/wholeHome';

/*
 * Timers run on the lamps, and phones share the time at which each timer ends (`runningUntil`). When that time has come,
 * a phone that shows the timer calls `endTimer`, which sets the time to 0.
 */

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/** The number of the tea timer. The sofa lamp stores the timer in the slot with the same number. */
const TEA = 1;
const teaLamp = () => home.device('Sofa lamp');
const tea = ({ store }: Phone): Timer => store.getState().timers[TEA]!;

describe('a running timer that was removed from its lamp by a phone that did not know of the start', () => {
  let offlinePhone: Phone;
  beforeEach(async () => {
    settingsInCloud().timers.push(createTeaTimer());
    offlinePhone = await startPhone(shortTimeouts);
    offlinePhone.connectDevices();
    await offlinePhone.goOffline();
    await startTimer(offlinePhone, { ...tea(offlinePhone), duration: HOUR });
    expect(teaLamp().slots).toMatchObject([{ id: TEA }]);

    // A phone always checks the lamps of timers that were started on it in the last few seconds. This start is older.
    await sleep(2 * shortTimeouts.settling);
    await removeTeaTimerFromLamp();
  });

  it('runs on the lamp again once its own phone is online', async () => {
    offlinePhone.goOnline();

    await expectRunningTeaTimer(offlinePhone);
  });

  it('runs on the lamp again once its own phone is restarted online', async () => {
    await offlinePhone.closeApp();
    const onlineAgain = await offlinePhone.reopenApp();
    onlineAgain.connectDevices();

    await expectRunningTeaTimer(onlineAgain);
  });

  /** Does what another phone would do, because the timer isn't running according to the cloud. */
  async function removeTeaTimerFromLamp() {
    const connection = cloud.devices.get(teaLamp().deviceId)!;
    await connection.command({ type: 'routine', action: 'delete', id: String(TEA) });
    expect(teaLamp().slots).toEqual([]);
  }

  async function expectRunningTeaTimer(phone: Phone) {
    await untilSynced(phone);
    await expect.poll(() => teaLamp().slots).toMatchObject([{ id: TEA }]);
    expect(tea(phone).runningUntil).toBeGreaterThan(Date.now() + 50 * MINUTE); // of an hour
  }
});

describe('a timer that has ended, and was started again on an offline phone', () => {
  let onlinePhone: Phone;
  let offlinePhone: Phone;
  let endOfFirstRun: number;
  let endOfSecondRun: number;
  beforeEach(async () => {
    [onlinePhone, offlinePhone] = await startTwoPhones(shortTimeouts);
    for (const phone of [onlinePhone, offlinePhone]) phone.connectDevices();

    // Both phones know of the first run.
    onlinePhone.store.dispatch(onlinePhone.timerActions.addTimer(createTeaTimer()));
    await startTimer(onlinePhone, tea(onlinePhone));
    await untilSynced(onlinePhone, offlinePhone);
    endOfFirstRun = tea(onlinePhone).runningUntil!;
    expect(tea(offlinePhone).runningUntil).toBe(endOfFirstRun);
    await letAllTimersEnd();
    await offlinePhone.untilRead(); // so that the phone knows that it is a minute later

    // Only the offline phone knows of the second run.
    await offlinePhone.goOffline();
    await startTimer(offlinePhone, tea(offlinePhone));
    endOfSecondRun = tea(offlinePhone).runningUntil!;
    expect(endOfSecondRun).toBeGreaterThan(endOfFirstRun);
  });

  it('keeps running, although another phone then records the end of the first run', async () => {
    await sleep(2000); // phones know the time only to the second, and this has to be the later change
    await onlinePhone.endTimer(TEA, endOfFirstRun);
    expect(tea(onlinePhone).runningUntil).toBe(0);
    await untilSynced(onlinePhone);

    offlinePhone.goOnline();

    await expect.poll(() => tea(onlinePhone).runningUntil).toBe(endOfSecondRun);
    await untilSynced(onlinePhone, offlinePhone);
    expect(tea(onlinePhone).runningUntil).toBe(endOfSecondRun);
    expect(tea(offlinePhone).runningUntil).toBe(endOfSecondRun);
    expect(teaLamp().slots).toMatchObject([{ id: TEA }]);
  });
});

describe('a phone that slept while all timers ended, and another phone started them again', () => {
  let sleepyPhone: Phone;
  let awakePhone: Phone;
  let firstRuns: Timer[];
  let secondRuns: Timer[];
  beforeEach(async () => {
    [sleepyPhone, awakePhone] = await startTwoPhones(shortTimeouts);
    for (const phone of [sleepyPhone, awakePhone]) phone.connectDevices();

    // Both phones know of the first runs.
    addMinuteTimerForEachLamp(sleepyPhone);
    await startAllTimers(sleepyPhone);
    await untilSynced(sleepyPhone, awakePhone);
    firstRuns = sleepyPhone.timers();
    expect(awakePhone.timers()).toEqual(firstRuns);

    // Only the awake phone knows of the second runs.
    sleepyPhone.loseChannelUnnoticed(); // which also happens to phones that sleep
    await letAllTimersEnd();
    await startAllTimers(awakePhone);
    await untilSynced(awakePhone);
    secondRuns = awakePhone.timers();
  });

  it('does not stop the timers when it wakes up', async () => {
    await wakeUp();

    expectTimersOnAllLamps();
    expect(awakePhone.timers()).toEqual(secondRuns);
  });

  it('shows the same home as the other phone after it has woken up', async () => {
    await wakeUp();

    await expect.poll(() => homeOf(sleepyPhone)).toEqual(homeInCloud());
    expect(homeOf(awakePhone)).toEqual(homeInCloud());
  });

  /** The phone still shows the first runs. So it records their end, before it is notified of the second ones. */
  async function wakeUp() {
    await Promise.all(firstRuns.map(({ id, runningUntil }) => sleepyPhone.endTimer(id, runningUntil!)));
    await sleepyPhone.noticeLostChannel();
    await untilSynced(sleepyPhone, awakePhone);
  }
});

/** A timer of one minute for the sofa lamp. */
const createTeaTimer = () => createTimer({ id: TEA, name: 'Tea', lamp: teaLamp().deviceId });

const lamps = () => home.devices.filter(({ record }) => record.productId.includes('.lighting.'));

/** Adds a timer of one minute for each lamp. The timers are numbered from 1. */
function addMinuteTimerForEachLamp({ store, timerActions }: Phone): void {
  for (const [index, { deviceId }] of lamps().entries()) {
    const timer = createTimer({ id: index + 1, name: `Timer ${index + 1}`, lamp: deviceId });
    store.dispatch(timerActions.addTimer(timer));
  }
}

async function startAllTimers(phone: Phone): Promise<void> {
  expect(phone.timers()).toHaveLength(lamps().length);
  for (const timer of phone.timers()) await startTimer(phone, timer);
  expectTimersOnAllLamps();
}

function expectTimersOnAllLamps(): void {
  for (const [index, { slots }] of lamps().entries()) expect(slots).toMatchObject([{ id: index + 1 }]);
}

/** Starts a timer. Retries until the phone has found the lamp. */
async function startTimer(phone: Phone, timer: Timer): Promise<void> {
  await expect
    .poll(() =>
      phone.startTimer(timer).then(
        () => 'started',
        () => 'lamp not found',
      ),
    )
    .toBe('started');
}

/** Advances the clock of the cloud and the lamps by a minute, which is how long the timers run. */
async function letAllTimersEnd(): Promise<void> {
  home.clock.advance(MINUTE);
  for (const lamp of lamps()) await expect.poll(() => lamp.slots).toEqual([]);
}
