import { beforeEach, describe, expect, it } from 'vitest';
import { letCloudCapitalizeAutomations, letCloudRoundTimes } from './testing/virtualHome/alterSaves';
import { MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  cloud,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Alice, Bob and Carol share a home. Each list has three records, such as 'Room 1' to 'Room 3'.
beforeEach(startSharedHome);

// Phones save each change with its time, such as 1767225600000.125. If the cloud returns 1767225600000 instead, a phone
// could think that the cloud lacks the latest change, and save it again and again.
describe.each([13, 14, 15])('if the cloud rounds times to %i digits, requests end after', (digits) => {
  beforeEach(() => letCloudRoundTimes({ digits }));

  it('a new routine', async () => {
    alice.addRoutine('Party');

    await expectRequestsToEnd();
    await expectEverywhere({ routines: ['Routine 1', 'Routine 2', 'Routine 3', 'Party'] });
  });

  it('a new name for a lamp', async () => {
    alice.renameDevice('Lamp 1', 'Desk lamp');

    await expectRequestsToEnd();
    await expectEverywhere({ devices: ['Desk lamp', 'Lamp 2', 'Lamp 3'] });
  });

  it('a new name for an automation', async () => {
    await untilDone(alice.renameAutomation('Automation 1', 'Evening'));

    await expectRequestsToEnd();
    await expectEverywhere({ automations: ['Evening', 'Automation 2', 'Automation 3'] });
  });
});

it('a phone does not save an automation again and again if the cloud returns its name in capitals', async () => {
  letCloudCapitalizeAutomations();

  await untilDone(alice.renameAutomation('Automation 1', 'Evening'));

  await expectRequestsToEnd();
  const inAnyCase = expect.stringMatching(/^evening$/i); // Alice's phone may show the name as she has typed it.
  await expectEverywhere({ automations: [{ name: inAnyCase }, 'AUTOMATION 2', 'AUTOMATION 3'] });
});

// Phones recognise a removed room by the time of its creation.
it('a removed room disappears from a phone that was away, even if the cloud rounds times', async () => {
  letCloudRoundTimes({ digits: 13 });
  bob.addRoom('Attic');
  await letPhonesSync();
  alice.closeApp();
  bob.removeRoom('Attic');
  await letPhonesSync();

  await alice.openApp();

  await expectEverywhere({ rooms: ['Room 1', 'Room 2', 'Room 3'] });
});

/**
 * Expects that phones send no requests any more after five minutes. A lamp reports its state to Alice's phone all the
 * time, which must cause no requests either.
 */
async function expectRequestsToEnd(): Promise<void> {
  setInterval(() => alice.receiveReport('Lamp 1'), 5 * SECOND);
  await passTime(5 * MINUTE);
  const requestsBefore = cloud.requests;
  await passTime(10 * MINUTE);
  expect(cloud.requests - requestsBefore).toBe(0);
}
