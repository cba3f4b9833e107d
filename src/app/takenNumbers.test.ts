import { beforeEach, describe, expect, it } from 'vitest';
import {
  aliceCreatesEffectSlowly,
  bobCreatesEffect,
  letRequestsOvertakeEachOther,
  makeHomeUnreadable,
  numberedEffectsInCloud,
  untilAliceHasSaved,
} from './testing/virtualHome/newEffects';
import { untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  expectNamesEverywhere,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

beforeEach(startSharedHome); // Alice, Bob and Carol share a home with three routines and three effects.

it('two routines that are created at the same time are both kept', async () => {
  alice.addRoutine('Party');
  bob.addRoutine('Siesta');

  await expectNamesEverywhere('routines', ['Routine 1', 'Routine 2', 'Routine 3', 'Party', 'Siesta']);
});

it('three effects that are created at the same time are all kept', async () => {
  letRequestsOvertakeEachOther();

  const creations = [alice.createEffect('Fire'), bob.createEffect('Water'), carol.createEffect('Wind')];
  await untilDone(Promise.all(creations));

  await expectNamesEverywhere('effects', ['Effect 1', 'Effect 2', 'Effect 3', 'Fire', 'Water', 'Wind']);
});

describe('if the phones of Alice and Bob choose the same number for new effects, and Bob’s is saved first', () => {
  it('Alice’s effect gets the next number', async () => {
    const savingFire = aliceCreatesEffectSlowly('Fire');
    await bobCreatesEffect('Water');
    expect(numberedEffectsInCloud()).toEqual(['100 Water', '150 Effect 1', '151 Effect 2', '152 Effect 3']);

    await untilAliceHasSaved(savingFire);

    expect(numberedEffectsInCloud()).toEqual([
      '100 Water',
      '101 Fire',
      '150 Effect 1',
      '151 Effect 2',
      '152 Effect 3',
    ]);
  });

  it('Alice sees an error if her phone can’t read the home to find another number', async () => {
    const savingFire = aliceCreatesEffectSlowly('Fire');
    await bobCreatesEffect('Water');

    makeHomeUnreadable();

    await expect(untilDone(savingFire)).rejects.toThrow('The response does not come from the cloud');
  });
});
