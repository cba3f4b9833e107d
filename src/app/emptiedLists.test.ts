import { beforeEach, describe, expect, it } from 'vitest';
import { DAY, MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectEverywhere,
  letPhonesSync,
  makeFirstChange,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Somebody has removed everything in a list. A phone that was away could take this for a loss of data in the cloud, and
 * restore the records. The times of changes help it to tell the difference. The cloud has them only after a phone has
 * changed something.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Lamp 1' to 'Lamp 3'.
 */
beforeEach(startSharedHome);

/** If several records are missing in the cloud, phones wait for up to two minutes before they accept that. */
const UNTIL_LOSS_IS_ACCEPTED = 3 * MINUTE;

describe('lamps that have all been removed disappear from a phone that was away', () => {
  it.each([
    ['keeps', { dropsTimes: false }],
    ['drops', { dropsTimes: true }],
  ])('if the cloud %s the times of changes', async (_, { dropsTimes }) => {
    cloud.dropsTimes = dropsTimes;
    await makeFirstChange(); // so that phones send times
    alice.closeApp();
    for (const lamp of ['Lamp 1', 'Lamp 2', 'Lamp 3']) bob.removeDevice(lamp);
    await letPhonesSync();
    bob.closeApp(); // so that his phone can't tell hers what was removed

    await alice.openApp();
    await passTime(UNTIL_LOSS_IS_ACCEPTED);
    alice.renameRoom('Room 2', 'Bath'); // makes her phone save the home, which could restore the lamps
    await letPhonesSync();

    await expectEverywhere({ devices: [] });
  });
});

it('effects disappear from all phones if the cloud no longer has them, although no user has removed them', async () => {
  cloud.shared.effects = [];
  for (const user of [alice, bob, carol]) user.reconnect();
  await passTime(UNTIL_LOSS_IS_ACCEPTED);

  await expectEverywhere({ effects: [] });
});

describe('if Bob has removed all effects, Alice can create a new one at once', () => {
  it.each([
    ['has the times of changes', makeFirstChange],
    ['drops the times of changes', dropTimes],
  ])('although her phone has not been notified, if the cloud %s', async (_, prepareCloud) => {
    await prepareCloud();
    alice.loseChannel();
    await removeAllEffects();

    await expectToCreateEffect();
  });

  it('although her phone was away for more than the 60 days for which removals are remembered', async () => {
    alice.closeApp();
    await removeAllEffects();
    for (const user of [bob, carol]) user.closeApp(); // so that nobody uses the home for 70 days
    await passTime(70 * DAY);
    await alice.openApp();

    await expectToCreateEffect();
  });

  function dropTimes() {
    cloud.dropsTimes = true;
  }

  async function removeAllEffects() {
    for (const label of ['Effect 1', 'Effect 2', 'Effect 3']) void bob.removeEffect(label);
    await letPhonesSync();
  }

  async function expectToCreateEffect() {
    void alice.createEffect('Fire');
    await passTime(SECOND);
    expect(alice.effects()).toEqual(['Fire']);
  }
});
