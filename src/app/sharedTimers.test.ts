import { expect, it } from 'vitest';
import { untilSynced } from './testing/phonesOfOneCloud';
import {
  addTimers,
  fallAsleep,
  letTimersEnd,
  startPhoneAtHome,
  startTimers,
  timersOnLamps,
  wakeUp,
} from './testing/sharedTimers';
import { homeInCloud, homeOf } from './testing/wholeHome';

it('a phone that slept does not stop timers that another phone has started again in the meantime', async () => {
  addTimers('Tea', 'Eggs');
  const sleepyPhone = await startPhoneAtHome();
  const otherPhone = await startPhoneAtHome();
  await startTimers(sleepyPhone);
  await untilSynced(sleepyPhone, otherPhone);
  expect(otherPhone.timers()).toEqual(sleepyPhone.timers());

  fallAsleep(sleepyPhone);
  await letTimersEnd();
  await startTimers(otherPhone);
  await untilSynced(otherPhone);
  const runningTimers = otherPhone.timers();

  await wakeUp(sleepyPhone); // It notices that the first runs have ended, but doesn't know of the second ones yet.
  await untilSynced(sleepyPhone, otherPhone);

  expect(timersOnLamps()).toEqual(['Tea', 'Eggs']);
  expect(otherPhone.timers()).toEqual(runningTimers);
  await expect.poll(() => homeOf(sleepyPhone)).toEqual(homeInCloud());
  expect(homeOf(otherPhone)).toEqual(homeInCloud());
});
