import { beforeEach, expect, it } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { changeResponses } from './testing/virtualHome/interceptRequests';
import { MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectInCloud,
  expectNamesEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Phones give each new routine and effect the lowest free number, which is 100 for the first new effect. If two phones
 * take the same number at the same time, one of them has to choose another one.
 *
 * Alice, Bob and Carol share a home. Each list has three records, such as 'Effect 1' to 'Effect 3'.
 */
beforeEach(startSharedHome);

it('two routines that are created at the same time are kept', async () => {
  alice.addRoutine('Party');
  bob.addRoutine('Siesta');

  await expectNamesEverywhere('routines', ['Routine 1', 'Routine 2', 'Routine 3', 'Party', 'Siesta']);
});

it('three new effects are kept, even if requests arrive out of order', async () => {
  const random = createRandom(1); // gives the same delays in each run
  cloud.getRequestDelay = () => 5 * SECOND * random();

  void alice.createEffect('Fire');
  void bob.createEffect('Water');
  void carol.createEffect('Wind');
  await passTime(2 * MINUTE);

  await expectNamesEverywhere('effects', ['Effect 1', 'Effect 2', 'Effect 3', 'Fire', 'Water', 'Wind']);
});

it('the effect that reaches the cloud first keeps its number', async () => {
  const oldEffects = [
    { label: 'Effect 1', id: 150 },
    { label: 'Effect 2', id: 151 },
    { label: 'Effect 3', id: 152 },
  ];
  expectInCloud({ effects: oldEffects });

  const creation = alice.createEffect('Fire');
  const save = await alice.holdNext('save'); // on its way to the cloud
  await untilDone(bob.createEffect('Water'));
  bob.closeApp();

  await save.arrive();
  await untilDone(creation);
  alice.closeApp();
  await letPhonesSync();

  expectInCloud({
    effects: [
      { label: 'Water', id: 100 }, // the number that Alice's phone has first given to 'Fire'
      { label: 'Fire', id: 101 },
      ...oldEffects,
    ],
  });
});

it('a new effect can’t be saved if its number is taken and the home can’t be read', async () => {
  const creation = alice.createEffect('Fire');
  const save = await alice.holdNext('save'); // on its way to the cloud
  await untilDone(bob.createEffect('Water'));

  changeResponses(cloud, '/settings', () => 'unreadable'); // the response with the home
  await save.arrive();

  await expect(untilDone(creation)).rejects.toThrow('The response does not come from the cloud');
});
