import { beforeEach, describe, expect, it } from 'vitest';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectEverywhere,
  letPhonesSync,
  saveFirstTimes,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * If the cloud loses data, phones restore it. But a list from which a user has removed everything must stay empty.
 * Phones recognise a removal by its time, which they save in the cloud. Some clouds drop these times.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Lamp 1' to 'Lamp 3'.
 */
beforeEach(startSharedHome);

/** If a whole list is missing, phones wait for up to two minutes, in case the cloud's next response has it again. */
const LONGER_THAN_PHONES_WAIT = 3 * MINUTE;

it.each([
  ['keeps', { dropsTimes: false }],
  ['drops', { dropsTimes: true }],
])(
  'a phone that was away does not restore removed lamps if the cloud %s the times of changes',
  async (_, { dropsTimes }) => {
    cloud.dropsTimes = dropsTimes;
    await saveFirstTimes(); // which the cloud keeps or drops
    alice.closeApp();

    for (const lamp of ['Lamp 1', 'Lamp 2', 'Lamp 3']) bob.removeDevice(lamp);
    await letPhonesSync();
    for (const user of [bob, carol]) user.closeApp(); // so that Alice's phone only has the cloud's list

    await alice.openApp();
    await passTime(LONGER_THAN_PHONES_WAIT);
    alice.renameRoom('Room 1', 'Hall'); // makes her phone save the whole home
    await letPhonesSync();

    await expectEverywhere({ devices: [] });
  },
);

// Unlike lamps, lost effects aren't restored, because the maker has probably withdrawn them.
describe('if all effects are missing in the cloud', () => {
  beforeEach(async () => {
    await saveFirstTimes(); // Until the cloud has times of changes, phones accept an empty list at once.
    cloud.shared.effects = [];
    for (const user of [alice, bob, carol]) user.reconnect(); // so that the phones read the empty list
  });

  it('phones still show the effects after 30 seconds', async () => {
    await passTime(30 * SECOND);

    for (const user of [alice, bob, carol])
      expect(user.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);
  });

  it('phones remove the effects after three minutes', async () => {
    await passTime(LONGER_THAN_PHONES_WAIT);

    await expectEverywhere({ effects: [] });
  });
});
