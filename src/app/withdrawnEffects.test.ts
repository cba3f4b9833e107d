import { expect, it } from 'vitest';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectEverywhere,
  startHomeInUse,
} from './testing/virtualHome/virtualUsers';

it('phones still show all effects 30 seconds after the cloud has lost them, in case they come back', async () => {
  await startHomeInUse();

  removeAllEffectsFromCloud();
  await passTime(30 * SECOND);

  expect(alice.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);
  expect(bob.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);
  expect(carol.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);
});

it('phones show no effects three minutes after the cloud has lost them', async () => {
  await startHomeInUse();

  removeAllEffectsFromCloud();
  await passTime(3 * MINUTE);

  expect(alice.effects()).toEqual([]);
  expect(bob.effects()).toEqual([]);
  expect(carol.effects()).toEqual([]);
  await expectEverywhere({ effects: [] }); // Unlike lost lamps, lost effects aren't restored.
});

/** Removes the effects as their maker would. All phones then read the empty list. */
function removeAllEffectsFromCloud(): void {
  cloud.shared.effects = [];
  for (const user of [alice, bob, carol]) user.reconnect();
}
