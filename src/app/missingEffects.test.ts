import { beforeEach, describe, expect, it } from 'vitest';
import { MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectInTheEnd,
  letPhonesSync,
  saveFirstTimes,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// The cloud returns no effects, although phones still show some. Its next response may have them again. So phones accept an
// empty list only after two minutes, and an empty response never.
beforeEach(() => startSharedHome());

describe('if the cloud suddenly has no effects, phones', () => {
  beforeEach(async () => {
    await saveFirstTimes();
    cloud.storedAccount.effects = [];
    for (const user of [alice, bob, carol]) user.readAgain();
  });

  it('still show them after 30 seconds', async () => {
    await passTime(30 * SECOND);

    for (const user of [alice, bob, carol])
      expect(user.effects(), user.name).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);
  });

  it('show none after three minutes', async () => {
    await passTime(3 * MINUTE);

    for (const user of [alice, bob, carol]) expect(user.effects(), user.name).toEqual([]);
    await expectInTheEnd({ effects: [] });
  });
});

// Before a phone changes an effect, it reads all of them again. If it accepted the empty list, it would lose its effects.
it('an effect can’t be changed while the cloud returns an empty list of effects', async () => {
  await untilDone(alice.changeEffect('Effect 1', { label: 'Fire' }));
  await letPhonesSync();

  cloud.faults.add({ what: 'GET /effects', status: 200, body: [] });
  alice.readAgain();
  await passTime(SECOND);
  const change = alice.changeEffect('Fire', { label: 'Water' });
  await expect(untilDone(change)).rejects.toThrow("The cloud's response lacks some of the effects");
  await passTime(MINUTE);
  cloud.faults.clear();

  await expectInTheEnd({ effects: ['Fire', 'Effect 2', 'Effect 3'] });
});

describe.each([
  ['null', null],
  ['an empty body', ''],
  ['status 204', 204],
] as const)('if the cloud returns %s instead of an empty list of effects', (_, nothing) => {
  beforeEach(() => alice.setConditions({ answerFormat: { nothing } }));

  // Some clouds return nothing until a user has saved the first effect.
  it('a new user can create the first effect', async () => {
    alice.logOut();
    cloud.storedAccount.effects = [];
    alice.logIn();
    await letPhonesSync();

    await untilDone(alice.addEffect('Fire'));

    expect(alice.effects()).toEqual(['Fire']);
    expect(cloud.storedAccount.effects).toMatchObject([{ label: 'Fire' }]);
  });

  // An overloaded cloud may also return nothing.
  it('a phone that shows effects keeps them', async () => {
    cloud.storedAccount.effects = [];
    alice.readAgain();
    await passTime(5 * MINUTE); // longer than it would doubt an empty list

    expect(alice.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);
  });
});
