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
 * If the cloud loses data, phones restore it. But if a user has removed everything in a list, such as all lamps, it must
 * stay empty. To tell a removal from a loss, phones also save when each lamp was removed. Some clouds drop these times. In
 * that case, phones believe that empty lists are right.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Lamp 1' to 'Lamp 3'.
 */
beforeEach(startSharedHome);

/** If many records are missing, phones wait for up to two minutes, in case the cloud's next response has them again. */
const LONGER_THAN_PHONES_WAIT = 3 * MINUTE;

it.each([
  ['keeps the times of changes', { dropsTimes: false }],
  ['drops the times of changes', { dropsTimes: true }],
])('a phone that was away restores no removed lamps if the cloud %s', async (_, { dropsTimes }) => {
  cloud.dropsTimes = dropsTimes;
  await makeFirstChange(); // shows Alice's phone whether this cloud keeps times
  alice.closeApp();
  for (const lamp of ['Lamp 1', 'Lamp 2', 'Lamp 3']) bob.removeDevice(lamp);
  await letPhonesSync();
  bob.closeApp(); // so that his phone can't tell hers what was removed

  await alice.openApp();
  await passTime(LONGER_THAN_PHONES_WAIT);
  alice.renameRoom('Room 2', 'Bath'); // makes her phone save the home, which could restore the lamps
  await letPhonesSync();

  await expectEverywhere({ devices: [] });
});

// Unlike lamps, lost effects aren't restored, because the maker has probably withdrawn them.
it('effects disappear from all phones, but only if they stay missing in the cloud', async () => {
  await makeFirstChange(); // shows the phones that this cloud keeps times
  cloud.shared.effects = [];
  for (const user of [alice, bob, carol]) user.reconnect(); // so that the phones read the empty list
  await passTime(30 * SECOND);
  for (const user of [alice, bob, carol])
    expect(user.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);

  await passTime(LONGER_THAN_PHONES_WAIT);

  await expectEverywhere({ effects: [] });
});

// Before Alice's phone saves an effect, it reads the list. It must not wait two minutes for the removed effects to
// come back.
describe('after Bob has removed all effects, Alice can create one at once', () => {
  it('although her phone still shows the removed ones', async () => {
    await makeFirstChange(); // shows Alice's phone that this cloud keeps times
    alice.loseChannel(); // so that her phone isn't notified of the removals
    await removeAllEffects();
    expect(alice.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);

    await expectAliceCanCreateEffect();
  });

  it('even if the cloud drops the times of changes', async () => {
    cloud.dropsTimes = true;
    alice.loseChannel(); // so that her phone isn't notified of the removals
    await removeAllEffects();

    await expectAliceCanCreateEffect();
  });

  it('although nobody has used the home for 70 days', async () => {
    alice.closeApp();
    await removeAllEffects();
    for (const user of [bob, carol]) user.closeApp();
    await passTime(70 * DAY); // Phones forget removals after 60 days.
    await alice.openApp();

    await expectAliceCanCreateEffect();
  });

  async function removeAllEffects() {
    for (const label of ['Effect 1', 'Effect 2', 'Effect 3']) void bob.removeEffect(label);
    await letPhonesSync(); // saves all three removals
  }

  async function expectAliceCanCreateEffect() {
    void alice.createEffect('Fire');
    await passTime(SECOND);
    expect(alice.effects()).toEqual(['Fire']);
  }
});
