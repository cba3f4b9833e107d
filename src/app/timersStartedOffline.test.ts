import { describe, expect, it } from 'vitest';
import { untilSynced } from './testing/phonesOfOneCloud';
import {
  addEndedTimer,
  addTimers,
  endOfTimer,
  otherPhoneDeletesTimerFromLamp,
  recordEndOfTimers,
  restartApp,
  startPhoneAtHome,
  startTimer,
  timersOnLamps,
} from './testing/sharedTimers';

// Timers run on lamps, so an offline phone can start them. Other phones only learn of the start through the cloud. If
// another phone finds the timer on the lamp before that, it takes the timer for a leftover and deletes it.
describe('a timer that another phone has deleted by mistake runs again', () => {
  it('when the phone that started it is online again', async () => {
    addTimers('Tea');
    const phone = await startPhoneAtHome();
    await phone.goOffline();
    await startTimer(phone, 'Tea', { minutes: 60 });
    const end = endOfTimer(phone, 'Tea');

    await otherPhoneDeletesTimerFromLamp('Tea');
    expect(timersOnLamps()).toEqual([]);

    phone.goOnline();
    await untilSynced(phone);

    await expect.poll(timersOnLamps).toEqual(['Tea']);
    expect(endOfTimer(phone, 'Tea')).toBe(end);
  });

  it('when that phone is online again after a restart of the app', async () => {
    addTimers('Tea');
    const phone = await startPhoneAtHome();
    await phone.goOffline();
    await startTimer(phone, 'Tea', { minutes: 60 });
    const end = endOfTimer(phone, 'Tea');

    await otherPhoneDeletesTimerFromLamp('Tea');
    expect(timersOnLamps()).toEqual([]);

    const phoneOnline = await restartApp(phone);
    await untilSynced(phoneOnline);

    await expect.poll(timersOnLamps).toEqual(['Tea']);
    expect(endOfTimer(phoneOnline, 'Tea')).toBe(end);
  });
});

it('a timer that was started offline keeps running, even if another phone thinks that it has ended', async () => {
  addEndedTimer('Tea'); // It has run before, but no phone has recorded its end yet.
  const offlinePhone = await startPhoneAtHome();
  const onlinePhone = await startPhoneAtHome();
  await offlinePhone.goOffline();
  await startTimer(offlinePhone, 'Tea', { minutes: 60 });
  const newEnd = endOfTimer(offlinePhone, 'Tea');

  await recordEndOfTimers(onlinePhone); // This phone only knows of the first run.
  expect(endOfTimer(onlinePhone, 'Tea')).toBe('ended');
  offlinePhone.goOnline();

  await expect.poll(() => endOfTimer(onlinePhone, 'Tea')).toBe(newEnd);
  await untilSynced(onlinePhone, offlinePhone);
  expect(endOfTimer(onlinePhone, 'Tea')).toBe(newEnd);
  expect(endOfTimer(offlinePhone, 'Tea')).toBe(newEnd);
  expect(timersOnLamps()).toEqual(['Tea']);
});
