import { beforeEach, describe, expect, it } from 'vitest';
import { syncDevicesRoomsSignal } from '#/devices/devicesSlice';
import { passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  expectInCloud,
  expectInTheEnd,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Phones notify each other of changes on a live channel. Without it, they can still read and save the home.
beforeEach(async () => {
  const endHome = await startSharedHome();
  await letPhonesSync(); // after that, phones only read the home for a reason
  return endHome;
});

describe.each([
  ['closed', 'closeChannel'],
  ['dead, which her phone hasn’t noticed', 'loseChannelUnnoticed'],
] as const)('while Alice’s live channel is %s,', (_, loseChannel) => {
  beforeEach(() => alice[loseChannel]());

  it('her new room is kept if Bob creates one later', async () => {
    alice.addRoom('Attic');
    await letPhonesSync();
    expect(bob.rooms()).not.toContain('Attic');

    bob.addRoom('Cellar');

    await expectInTheEnd({ rooms: ['Room 1', 'Room 2', 'Room 3', 'Attic', 'Cellar'] });
  });

  it('Bob’s new room is kept if she creates one later', async () => {
    bob.addRoom('Cellar');
    await letPhonesSync();
    expect(alice.rooms()).not.toContain('Cellar');

    alice.addRoom('Attic');

    await expectInTheEnd({ rooms: ['Room 1', 'Room 2', 'Room 3', 'Cellar', 'Attic'] });
  });

  it('her new automation is kept if Bob creates one later', async () => {
    await untilDone(alice.addAutomation('Morning'));
    alice.closeApp(); // so that her phone can't save the automation again if Bob's phone deletes it

    await untilDone(bob.addAutomation('Evening'));

    const automations = ['Automation 1', 'Automation 2', 'Automation 3', 'Morning', 'Evening'];
    expectInCloud({ automations });
    expect(bob.automations()).toEqual(automations);
  });
});

describe('Alice’s phone shows a change that it has missed', () => {
  beforeEach(async () => {
    alice.closeChannel();
    bob.addRoom('Cellar');
    await letPhonesSync();
    expect(alice.rooms()).not.toContain('Cellar');
  });

  it('as soon as it has a live channel again', async () => {
    alice.openChannel();
    await passTime(SECOND);

    expect(alice.rooms()).toContain('Cellar');
  });

  it('when she pulls the list down to refresh it', async () => {
    alice.dispatch(syncDevicesRoomsSignal());
    await passTime(SECOND);

    expect(alice.rooms()).toContain('Cellar');
  });
});
