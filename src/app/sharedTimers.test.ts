import { beforeEach, describe, expect, it } from 'vitest';
import { createTeaTimer } from '#/control/testing/schedules';
import { sleep } from '#/core/time';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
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

const TEA = 5; // the number of the timer on the lamp

let lamp: SimulatedDevice;
beforeEach(() => {
  lamp = home.device('Sofa lamp');
  cloud.storedAccount.settings.timers.push(createTeaTimer([lamp.deviceId], { id: TEA }));
});

it('a phone that slept does not stop a timer that another phone has started again in the meantime', async () => {
  const sleepyPhone = await startPhoneAtHome();
  const otherPhone = await startPhoneAtHome();
  await startTea(sleepyPhone, SECOND);
  await untilSynced(sleepyPhone, otherPhone);
  expect(otherPhone.timer('Tea')).toEqual(sleepyPhone.timer('Tea'));

  sleepyPhone.loseChannelUnnoticed(); // falls asleep
  await expect.poll(getTimersOnLamp).toEqual([]);
  await startTea(otherPhone, MINUTE);
  await untilSynced(otherPhone);
  const runningTea = otherPhone.timer('Tea');

  // The phone wakes up, and notices that the first run has ended. It doesn't know of the second one yet.
  await sleepyPhone.endTimer('Tea');
  sleepyPhone.closeChannel();
  sleepyPhone.openChannel();
  await sleepyPhone.untilRegistered();
  await untilSynced(sleepyPhone, otherPhone);

  expect(getTimersOnLamp()).toEqual([TEA]);
  expect(otherPhone.timer('Tea')).toEqual(runningTea);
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
    await startTea(phone, 60 * MINUTE);
    end = getEndOfTea(phone);

    await sleep(2 * shortTimeouts.settling); // Before that, the phone would notice the deletion anyway.
    await cloud.devices.get(lamp.deviceId)!.command({ type: 'routine', action: 'delete', id: String(TEA) });
    expect(getTimersOnLamp()).toEqual([]);
  });

  it('when the phone that started it is online again', async () => {
    phone.goOnline();
    await untilSynced(phone);

    await expect.poll(getTimersOnLamp).toEqual([TEA]);
    expect(getEndOfTea(phone)).toBe(end);
  });

  it('when that phone is online again after a restart of the app', async () => {
    await phone.closeApp();
    phone.goOnline();
    await phone.reopenApp();
    await untilSynced(phone);

    await expect.poll(getTimersOnLamp).toEqual([TEA]);
    expect(getEndOfTea(phone)).toBe(end);
  });
});

it('a timer that was started offline keeps running, even if another phone thinks that it has ended', async () => {
  // The timer has run before, but no phone has recorded its end yet.
  const firstRun = { runningUntil: Date.now() - MINUTE, savedDevices: [lamp.deviceId] };
  Object.assign(cloud.storedAccount.settings.timers[0]!, firstRun);
  const offlinePhone = await startPhoneAtHome();
  const onlinePhone = await startPhoneAtHome();
  await offlinePhone.goOffline();
  await startTea(offlinePhone, 60 * MINUTE);
  const newEnd = getEndOfTea(offlinePhone);

  await onlinePhone.endTimer('Tea'); // This phone only knows of the first run.
  await untilSynced(onlinePhone);
  expect(getEndOfTea(onlinePhone)).toBe(0);
  offlinePhone.goOnline();

  await expect.poll(() => getEndOfTea(onlinePhone)).toBe(newEnd);
  await untilSynced(onlinePhone, offlinePhone);
  expect(getEndOfTea(onlinePhone)).toBe(newEnd);
  expect(getEndOfTea(offlinePhone)).toBe(newEnd);
  expect(getTimersOnLamp()).toEqual([TEA]);
});

/** Starts a phone that is connected to the cloud and the lamps. */
async function startPhoneAtHome(): Promise<Phone> {
  const phone = await startPhone(shortTimeouts);
  await phone.untilRead();
  phone.connectDevices();
  return phone;
}

/** Starts the tea timer on a phone, and waits until the lamp runs it. */
async function startTea(phone: Phone, duration: number): Promise<void> {
  // The start fails until the phone has connected to the lamp.
  await expect.poll(() => phone.startTimer('Tea', duration).then(() => 'started', String)).toBe('started');
}

const getEndOfTea = (phone: Phone) => phone.timer('Tea').runningUntil;

const getTimersOnLamp = () => lamp.slots.map(({ id }) => id);
