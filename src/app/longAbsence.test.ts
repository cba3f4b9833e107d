import { it } from 'vitest';
import { DAY, MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import { alice, bob, carol, expectEverywhere } from './testing/virtualHome/virtualUsers';

/** Phones remember removals for 60 days. */
const LONGER_THAN_REMEMBERED = 70 * DAY;

it('brings back nothing that others have removed', async () => {
  alice.renameRoom('Room 2', 'Bath');
  void alice.changeEffect('Effect 1', { label: 'Fire' });
  await passTime(MINUTE);
  alice.receiveReport('Lamp 3');
  alice.closeApp();
  bob.removeRoom('Bath');
  bob.removeDevice('Lamp 3');
  void bob.removeEffect('Fire');
  await passTime(MINUTE);
  bob.closeApp();
  carol.closeApp();

  await passTime(LONGER_THAN_REMEMBERED);
  await bob.openApp();
  await passTime(MINUTE);
  bob.renameRoom('Room 1', 'Hall');
  await passTime(MINUTE);
  alice.setConditions({ readDelay: 1.5 * SECOND });
  await alice.openApp();
  bob.renameRoom('Room 3', 'Attic'); // the other phone is notified before it has read anything from the cloud
  await passTime(MINUTE);

  await expectEverywhere({
    rooms: ['Hall', 'Attic'],
    devices: ['Lamp 1', 'Lamp 2'],
    effects: ['Effect 2', 'Effect 3'],
  });
});

it('still uploads a removal that the cloud has refused', async () => {
  alice.blockSaves();
  alice.removeRoom('Room 2');
  await passTime(MINUTE);
  for (const user of [alice, bob, carol]) user.closeApp();

  await passTime(LONGER_THAN_REMEMBERED);
  await alice.openApp();
  alice.blockSaves();
  await passTime(MINUTE);
  alice.setConditions(undefined); // from now on, the cloud accepts saves

  await expectEverywhere({ rooms: ['Room 1', 'Room 3'] });
});
