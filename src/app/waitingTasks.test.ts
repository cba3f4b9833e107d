import { beforeEach, expect, it, vi } from 'vitest';
import { untilDone } from './testing/virtualHome/virtualTime';
import { alice, cloud, letPhonesSync, startSharedHome } from './testing/virtualHome/virtualUsers';

// Some tasks have to wait until the phone has read the home again: the app then ends a timer, or checks the routines on the
// lamps.
beforeEach(() => startSharedHome());

it('two tasks that wait for the latest home at the same time both run', async () => {
  const endTea = vi.fn();
  const endEggs = vi.fn();

  void alice.untilRead().then(endTea);
  void alice.untilRead().then(endEggs);
  await letPhonesSync();

  expect(endTea).toHaveBeenCalledOnce();
  expect(endEggs).toHaveBeenCalledOnce();
});

it('a task that waits for the latest home runs, even if the phone is repeating a failed read', async () => {
  cloud.faults.add({ what: 'GET /settings', status: 200, body: 'nonsense' });
  await untilDone(alice.readHome());
  cloud.faults.clear();
  const repeatedRead = await alice.holdNext('response with the home');

  const checkRoutines = vi.fn();
  void alice.untilRead().then(checkRoutines);
  await repeatedRead.arrive(); // has begun before the task, so the phone must read the home once more
  await letPhonesSync();

  expect(checkRoutines).toHaveBeenCalled();
});
