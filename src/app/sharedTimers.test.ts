import { setTimeout as sleep } from 'node:timers/promises';
import { describe, expect, it } from 'vitest';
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
  untilSettled,
} from './testing/phonesOfOneCloud';
import { homeInCloud, homeOf } from './testing/wholeHome';

/* Timers run on the lamps. Phones share when each timer ends, and record its end while they show the timers. */

const HOUR = 3_600_000;

it('a phone that wakes up does not end the countdowns that another phone has restarted', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.connectDevices();
  otherPhone.connectDevices();
  addTimerForEachLamp(phone);
  await startAllTimers(phone);
  const firstEnds = endsOf(phone);
  await expect.poll(() => endsOf(otherPhone)).toEqual(firstEnds);
  await untilSettled([phone, otherPhone]);

  const noticeLoss = phone.loseChannel(); // the phone falls asleep
  home.clock.advance(60_000); // all timers end
  for (const lamp of lamps()) await expect.poll(() => lamp.slots).toEqual([]);
  await startAllTimers(otherPhone);
  await untilSettled([otherPhone]);
  const restartedTimers = timersOn(otherPhone);
  // After waking, a phone records the ends of timers before it learns what others have changed.
  await Promise.all(firstEnds.map(({ id, runningUntil }) => phone.endTimer(id, runningUntil)));
  noticeLoss();
  await sleep(2 * shortTimeouts.settling); // in case a countdown is ended
  await untilSettled([phone, otherPhone]);

  expectAllTimersOnLamps();
  expect(timersOn(otherPhone)).toEqual(restartedTimers);
  await expect.poll(() => homeOf(phone)).toEqual(homeInCloud());
  expect(homeOf(otherPhone)).toEqual(homeInCloud());
});

it('a phone that records the end of a countdown does not end the next one, which was started offline', async () => {
  const lamp = home.device('Sofa lamp');
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.connectDevices();
  otherPhone.connectDevices();
  phone.store.dispatch(phone.timerActions.addTimer(createTimer({ id: 1, name: 'Tea', lamp: lamp.deviceId })));
  await startTimer(phone, teaOn(phone));
  const firstEnd = teaOn(phone).runningUntil!;
  await expect.poll(() => teaOn(otherPhone)).toMatchObject({ runningUntil: firstEnd });
  await untilSettled([phone, otherPhone]);
  home.clock.advance(60_000); // the timer ends
  await expect.poll(() => lamp.slots).toEqual([]);

  await otherPhone.untilRead(); // gets the cloud time
  otherPhone.goOffline();
  await startTimer(otherPhone, teaOn(otherPhone));
  await sleep(2000); // so that the end is recorded later, although phones know the cloud's time only to the second
  await phone.endTimer(1, firstEnd);
  expect(teaOn(phone).runningUntil).toBe(0);
  await untilSettled([phone]);
  otherPhone.goOnline();

  await expect.poll(() => teaOn(phone).runningUntil).toBe(teaOn(otherPhone).runningUntil);
  await untilSettled([phone, otherPhone]);
  expect(teaOn(phone).runningUntil).toBeGreaterThan(firstEnd);
  expect(lamp.slots).toMatchObject([{ id: 1 }]);
});

describe('a timer that was started offline, and then removed from its lamp by another phone', () => {
  it('is stored on the lamp again once the phone is online', async () => {
    const phone = await startTimerOffline();
    await removeFromLamp();

    phone.goOnline();

    await expectRunningTimer(phone);
  });

  it('is stored on the lamp again after a restart of the app', async () => {
    const phone = await startTimerOffline();
    await removeFromLamp();

    await phone.shutDown();
    const reopened = await phone.reopen();
    reopened.connectDevices();

    await expectRunningTimer(reopened);
  });

  const lamp = () => home.device('Sofa lamp');

  async function startTimerOffline() {
    const tea = createTimer({ id: 1, name: 'Tea', lamp: lamp().deviceId });
    cloud.data.change(() => Object.assign(settingsInCloud(), { timers: [tea] }));
    const phone = await startPhone(shortTimeouts);
    phone.connectDevices();
    phone.goOffline();
    await expect.poll(() => phone.socket.connected).toBe(false);
    await startTimer(phone, { ...teaOn(phone), duration: HOUR });
    expect(lamp().slots).toMatchObject([{ id: 1 }]);
    return phone;
  }

  async function removeFromLamp() {
    await sleep(2 * shortTimeouts.settling);
    const connection = cloud.devices.get(lamp().deviceId)!;
    await connection.command({ type: 'routine', action: 'delete', id: '1' });
    expect(lamp().slots).toEqual([]);
  }

  async function expectRunningTimer(phone: Phone) {
    await untilSettled([phone]);
    await expect.poll(() => lamp().slots).toMatchObject([{ id: 1 }]);
    expect(teaOn(phone).runningUntil).toBeGreaterThan(Date.now() + 0.9 * HOUR);
  }
});

const timersOn = ({ store }: Phone): Timer[] => Object.values(store.getState().timers);
const teaOn = ({ store }: Phone): Timer => store.getState().timers[1]!;
const endsOf = (phone: Phone) =>
  timersOn(phone).map(({ id, runningUntil }) => ({ id, runningUntil: runningUntil! }));

const lamps = () => home.devices.filter(({ record }) => record.productId.includes('.lighting.'));

/** Adds a timer for each lamp. The timers are numbered from 1. */
function addTimerForEachLamp({ store, timerActions }: Phone): void {
  for (const [index, { deviceId }] of lamps().entries()) {
    const timer = createTimer({ id: index + 1, name: `Timer ${index + 1}`, lamp: deviceId });
    store.dispatch(timerActions.addTimer(timer));
  }
}

async function startAllTimers(phone: Phone): Promise<void> {
  await expect.poll(() => timersOn(phone)).toHaveLength(lamps().length);
  for (const timer of timersOn(phone)) await startTimer(phone, timer);
  expectAllTimersOnLamps();
}

function expectAllTimersOnLamps(): void {
  for (const [index, { slots }] of lamps().entries()) expect(slots).toMatchObject([{ id: index + 1 }]);
}

/** Starts a timer. Retries until its lamp has been found. */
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
