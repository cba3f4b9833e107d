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
  untilSynced,
} from './testing/phonesOfOneCloud';
import { homeInCloud, homeOf } from './testing/wholeHome';

/*
 * Timers run on lamps, which store them in slots with the numbers of the timers. Phones share the time at which each timer
 * ends (`runningUntil`). When that time has come, a phone that shows the timer calls `endTimer`, which sets the time to 0.
 *
 * An offline phone can start timers as well, but other phones only learn of the start through the cloud.
 */

const MINUTE = 60_000;
const TEA = 1;
const EGGS = 2;
const idOf = (lamp: string) => home.device(lamp).deviceId;

beforeEach(() => {
  settingsInCloud().timers.push(createTimer({ id: TEA, name: 'Tea', lamp: idOf('Sofa lamp') })); // for a minute
});

it('a phone that slept does not stop timers that another phone has started again in the meantime', async () => {
  settingsInCloud().timers.push(createTimer({ id: EGGS, name: 'Eggs', lamp: idOf('Bedside lamp') }));
  const sleepyPhone = await startPhoneAtHome();
  const otherPhone = await startPhoneAtHome();
  await startTimer(sleepyPhone, TEA);
  await startTimer(sleepyPhone, EGGS);
  await untilSynced(sleepyPhone, otherPhone);
  expect(otherPhone.timers()).toEqual(sleepyPhone.timers());

  sleepyPhone.loseChannelUnnoticed(); // falls asleep
  home.clock.advance(MINUTE);
  await expect.poll(getTimersOnLamps).toEqual({});
  await startTimer(otherPhone, TEA);
  await startTimer(otherPhone, EGGS);
  await untilSynced(otherPhone);
  const runningTimers = otherPhone.timers();

  // The phone wakes up, and notices that the first runs have ended. It doesn't know of the second ones yet.
  await recordEnds(sleepyPhone);
  await sleepyPhone.noticeLostChannel();
  await untilSynced(sleepyPhone, otherPhone);

  expect(getTimersOnLamps()).toEqual({ 'Sofa lamp': [TEA], 'Bedside lamp': [EGGS] });
  expect(otherPhone.timers()).toEqual(runningTimers);
  await expect.poll(() => homeOf(sleepyPhone)).toEqual(homeInCloud());
  expect(homeOf(otherPhone)).toEqual(homeInCloud());
});

// If another phone finds a timer on a lamp that isn't running according to the cloud, it takes the timer for a leftover
// and deletes it.
describe('a timer that was started offline, and that another phone has deleted by mistake, runs again', () => {
  let phone: Phone;
  let end: number | undefined;
  beforeEach(async () => {
    phone = await startPhoneAtHome();
    await phone.goOffline();
    await startTimer(phone, TEA, { minutes: 60 });
    end = getTea(phone).runningUntil;

    await sleep(2 * shortTimeouts.settling); // Before that, the phone would notice the deletion anyway.
    await cloud.devices
      .get(idOf('Sofa lamp'))!
      .command({ type: 'routine', action: 'delete', id: String(TEA) });
    expect(getTimersOnLamps()).toEqual({});
  });

  it('when the phone that started it is online again', async () => {
    phone.goOnline();
    await untilSynced(phone);

    await expect.poll(getTimersOnLamps).toEqual({ 'Sofa lamp': [TEA] });
    expect(getTea(phone).runningUntil).toBe(end);
  });

  it('when that phone is online again after a restart of the app', async () => {
    await phone.closeApp();
    const phoneOnline = await phone.reopenApp();
    phoneOnline.connectDevices();
    await untilSynced(phoneOnline);

    await expect.poll(getTimersOnLamps).toEqual({ 'Sofa lamp': [TEA] });
    expect(getTea(phoneOnline).runningUntil).toBe(end);
  });
});

it('a timer that was started offline keeps running, even if another phone thinks that it has ended', async () => {
  // The timer has run before, but no phone has recorded its end yet.
  Object.assign(settingsInCloud().timers[0]!, {
    runningUntil: Date.now() - MINUTE,
    savedDevices: [idOf('Sofa lamp')],
  });
  const offlinePhone = await startPhoneAtHome();
  const onlinePhone = await startPhoneAtHome();
  await offlinePhone.goOffline();
  await startTimer(offlinePhone, TEA, { minutes: 60 });
  const newEnd = getTea(offlinePhone).runningUntil;

  home.clock.advance(MINUTE);
  await recordEnds(onlinePhone); // This phone only knows of the first run.
  await untilSynced(onlinePhone);
  expect(getTea(onlinePhone).runningUntil).toBe(0);
  offlinePhone.goOnline();

  await expect.poll(() => getTea(onlinePhone).runningUntil).toBe(newEnd);
  await untilSynced(onlinePhone, offlinePhone);
  expect(getTea(onlinePhone).runningUntil).toBe(newEnd);
  expect(getTea(offlinePhone).runningUntil).toBe(newEnd);
  expect(getTimersOnLamps()).toEqual({ 'Sofa lamp': [TEA] });
});

/** Starts a phone that is connected to the cloud and the lamps. */
async function startPhoneAtHome(): Promise<Phone> {
  const phone = await startPhone(shortTimeouts);
  await phone.untilRead();
  phone.connectDevices();
  return phone;
}

const getTea = ({ store }: Phone): Timer => store.getState().timers[TEA]!;

/** Starts a timer on a phone, and waits until the lamp runs it. */
async function startTimer(phone: Phone, id: number, { minutes = 1 } = {}): Promise<void> {
  const timer = { ...phone.store.getState().timers[id]!, duration: minutes * MINUTE };
  // The start fails until the phone has connected to the lamp.
  await expect.poll(() => phone.startTimer(timer).then(() => 'started', String)).toBe('started');
  expect(Object.values(getTimersOnLamps()).flat()).toContain(id);
}

/** Returns the numbers of the timers that each lamp runs, by the lamp's name. Lamps without a timer are left out. */
const getTimersOnLamps = (): Record<string, number[]> =>
  Object.fromEntries(
    home.devices
      .filter(({ slots }) => slots.length > 0)
      .map(({ record, slots }) => [record.name, slots.map(({ id }) => id)]),
  );

const recordEnds = (phone: Phone) =>
  Promise.all(phone.timers().map(({ id, runningUntil }) => phone.endTimer(id, runningUntil!)));
