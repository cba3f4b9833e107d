import { describe, expect, it } from 'vitest';
import { DAY, MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import { alice, bob, carol, cloud, expectEverywhere } from './testing/virtualHome/virtualUsers';

/*
 * Somebody has removed all records of a list. Phones must not take this for a loss of data in the cloud, and restore
 * the records.
 */

it.each([
  ['keeps', { dropsUnknownFields: false }],
  ['drops', { dropsUnknownFields: true }],
])('removes all lamps on a phone that was away, if the cloud %s the times of changes', async (_, rules) => {
  Object.assign(cloud, rules);
  alice.renameRoom('Room 1', 'Hall');
  await passTime(MINUTE);
  alice.closeApp();
  for (const lamp of ['Lamp 1', 'Lamp 2', 'Lamp 3']) bob.removeDevice(lamp);
  await passTime(MINUTE);
  bob.closeApp();

  await alice.openApp();
  await passTime(150 * SECOND); // long enough for phones to take an incomplete answer for a loss of data
  alice.renameRoom('Room 2', 'Bath');
  await passTime(MINUTE);

  await expectEverywhere({ devices: [] });
});

it('removes all effects if the cloud has withdrawn them', async () => {
  cloud.shared.effects = [];
  for (const user of [alice, bob, carol]) user.reconnect();
  await passTime(200 * SECOND);

  await expectEverywhere({ effects: [] });
});

describe('if another phone has removed all effects, a new one can be created at once', () => {
  it('after a dead channel', async () => {
    alice.renameRoom('Room 1', 'Hall');
    await passTime(MINUTE);
    alice.loseChannel();
    await removeAllEffects();

    await expectToCreateEffect();
  });

  it('in a cloud that drops the times of changes', async () => {
    cloud.dropsUnknownFields = true;
    alice.loseChannel();
    await removeAllEffects();

    await expectToCreateEffect();
  });

  it('after more than the 60 days for which phones remember removals', async () => {
    alice.closeApp();
    await removeAllEffects();
    bob.closeApp();
    carol.closeApp();
    await passTime(70 * DAY);
    await alice.openApp();

    await expectToCreateEffect();
  });

  async function removeAllEffects() {
    for (const label of ['Effect 1', 'Effect 2', 'Effect 3']) void bob.removeEffect(label);
    await passTime(MINUTE);
  }

  async function expectToCreateEffect() {
    alice.createEffect('Fire').catch(() => {});
    await passTime(SECOND);
    expect(alice.effects()).toEqual(['Fire']);
  }
});
