import { beforeEach, it } from 'vitest';
import { damageRoutine } from './testing/virtualHome/damageRoutine';
import { alice, expectEverywhere, letPhonesSync, startSharedHome } from './testing/virtualHome/virtualUsers';

beforeEach(startSharedHome); // It has 'Routine 1' to 'Routine 3', which start at 7 o'clock.

// Phones save all routines together. So a phone that can't read one of them could overwrite it when it saves another.
it('a routine that is damaged in the cloud for a while keeps its hour, even if a phone saves another one', async () => {
  alice.changeRoutine('Routine 1', { hour: 5 });
  await letPhonesSync();

  const routine1 = damageRoutine('Routine 1');
  alice.reconnect(); // makes her phone read the home again
  await letPhonesSync();
  alice.changeRoutine('Routine 2', { hour: 6 });
  await letPhonesSync();
  routine1.repair();

  await expectEverywhere({
    routines: [
      { name: 'Routine 1', hour: 5 },
      { name: 'Routine 2', hour: 6 },
      { name: 'Routine 3', hour: 7 },
    ],
  });
});
