import { beforeEach, describe, expect, it } from 'vitest';
import { createTeaTimer } from '#/control/testing/schedules';
import { sleep } from '#/core/time';
import {
  cloud,
  home,
  type Phone,
  shortTimeouts,
  startHome,
  startPhone,
  untilSynced,
} from './testing/phonesAtHome';
import { MINUTE, SECOND } from './testing/virtualHome/virtualTime';
import { homeInCloud, homeOnPhone } from './testing/wholeHome';

/*
 * Timers run on lamps, which store them in slots with the numbers of the timers. Phones share the time at which each timer
 * ends (`runningUntil`). When that time has come, a phone that shows the timer sets it to 0.
 *
 * An offline phone can start timers as well, but other phones only learn of the start through the cloud.
 */
beforeEach(startHome);

const TEA = 1;
const EGGS = 2;

beforeEach(() => {
  addTimer('Tea', { id: TEA, lamp: 'Sofa lamp' });
});

/** Adds a timer to the home in the cloud. */
function addTimer(name: string, { id, lamp }: { id: number; lamp: string }): void {
  cloud.storedAccount.settings.timers.push(createTeaTimer([home.device(lamp).deviceId], { id, name }));
}

it('a phone that slept does not stop timers that another phone has started again in the meantime', async () => {
  addTimer('Eggs', { id: EGGS, lamp: 'Bedside lamp' });
  const sleepyPhone = await startPhoneAtHome();
  const otherPhone = await startPhoneAtHome();
  await startTimer(sleepyPhone, 'Tea', SECOND);
  await startTimer(sleepyPhone, 'Eggs', SECOND);
  await untilSynced(sleepyPhone, otherPhone);
  expect(otherPhone.getState().timers).toEqual(sleepyPhone.getState().timers);

  sleepyPhone.loseChannelUnnoticed(); // falls asleep
  await expect.poll(getTimersOnLamps).toEqual({});
  await startTimer(otherPhone, 'Tea', MINUTE);
  await startTimer(otherPhone, 'Eggs', MINUTE);
  await untilSynced(otherPhone);
  const runningTimers = otherPhone.getState().timers;

  // The phone wakes up, and notices that the first runs have ended. It doesn't know of the second ones yet.
  await Promise.all([sleepyPhone.endTimer('Tea'), sleepyPhone.endTimer('Eggs')]);
  await sleepyPhone.noticeLostChannel();
  await untilSynced(sleepyPhone, otherPhone);

  expect(getTimersOnLamps()).toEqual({ 'Sofa lamp': [TEA], 'Bedside lamp': [EGGS] });
  expect(otherPhone.getState().timers).toEqual(runningTimers);
  await expect.poll(() => homeOnPhone(sleepyPhone.getState())).toEqual(homeInCloud(cloud.storedAccount));
});

// If another phone finds a timer on a lamp that isn't running according to the cloud, it takes the timer for a leftover
// and deletes it.
describe('a timer that was started offline, and that another phone has deleted by mistake, runs again', () => {
  let phone: Phone;
  let end: number | undefined;
  beforeEach(async () => {
    phone = await startPhoneAtHome();
    await phone.goOffline();
    await startTimer(phone, 'Tea', 60 * MINUTE);
    end = getEndOfTea(phone);

    await sleep(2 * shortTimeouts.settling); // Before that, the phone would notice the deletion anyway.
    const { deviceId } = home.device('Sofa lamp');
    await cloud.devices.get(deviceId)!.command({ type: 'routine', action: 'delete', id: String(TEA) });
    expect(getTimersOnLamps()).toEqual({});
  });

  it('when the phone that started it is online again', async () => {
    phone.goOnline();
    await untilSynced(phone);

    await expect.poll(getTimersOnLamps).toEqual({ 'Sofa lamp': [TEA] });
    expect(getEndOfTea(phone)).toBe(end);
  });

  it('when that phone is online again after a restart of the app', async () => {
    await phone.closeApp();
    phone.goOnline();
    await phone.reopenApp();
    await untilSynced(phone);

    await expect.poll(getTimersOnLamps).toEqual({ 'Sofa lamp': [TEA] });
    expect(getEndOfTea(phone)).toBe(end);
  });
});

it('a timer that was started offline keeps running, even if another phone thinks that it has ended', async () => {
  // The timer has run before, but no phone has recorded its end yet.
  const savedDevices = [home.device('Sofa lamp').deviceId];
  Object.assign(cloud.storedAccount.settings.timers[0]!, { runningUntil: Date.now() - MINUTE, savedDevices });
  const offlinePhone = await startPhoneAtHome();
  const onlinePhone = await startPhoneAtHome();
  await offlinePhone.goOffline();
  await startTimer(offlinePhone, 'Tea', 60 * MINUTE);
  const newEnd = getEndOfTea(offlinePhone);

  await onlinePhone.endTimer('Tea'); // This phone only knows of the first run.
  await untilSynced(onlinePhone);
  expect(getEndOfTea(onlinePhone)).toBe(0);
  offlinePhone.goOnline();

  await expect.poll(() => getEndOfTea(onlinePhone)).toBe(newEnd);
  await untilSynced(onlinePhone, offlinePhone);
  expect(getEndOfTea(onlinePhone)).toBe(newEnd);
  expect(getEndOfTea(offlinePhone)).toBe(newEnd);
  expect(getTimersOnLamps()).toEqual({ 'Sofa lamp': [TEA] });
});

/** Starts a phone that is connected to the cloud and the lamps. */
async function startPhoneAtHome(): Promise<Phone> {
  const phone = await startPhone(shortTimeouts);
  await phone.untilRead();
  phone.connectDevices();
  return phone;
}

/** Starts a timer on a phone, and waits until the lamp runs it. */
async function startTimer(phone: Phone, name: string, duration: number): Promise<void> {
  // The start fails until the phone has connected to the lamp.
  await expect.poll(() => phone.startTimer(name, duration).then(() => 'started', String)).toBe('started');
}

const getEndOfTea = (phone: Phone) => phone.timer('Tea').runningUntil;

/** Returns the numbers of the timers that each lamp runs, by the lamp's name. Lamps without a timer are left out. */
const getTimersOnLamps = (): Record<string, number[]> =>
  Object.fromEntries(
    home.devices
      .filter(({ slots }) => slots.length > 0)
      .map(({ record, slots }) => [record.name, slots.map(({ id }) => id)]),
  );
