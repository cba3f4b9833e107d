import { expect, it } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { HOUR, MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import { alice, bob, carol, cloud, expectEverywhere, untilSynced } from './testing/virtualHome/virtualUsers';

it('keeps both changes of an effect', async () => {
  void alice.changeEffect('Effect 1', { label: 'Fire' });
  void bob.changeEffect('Effect 1', { colors: ['#ffffff'] });

  await expectEverywhere({ effects: [{ label: 'Fire', colors: ['#ffffff'] }, 'Effect 2', 'Effect 3'] });
});

it('keeps two new routines, although both phones have given them the same number', async () => {
  alice.addRoutine(204, 'Party');
  bob.addRoutine(204, 'Siesta');

  for (const { routines } of await untilSynced())
    expect(routines.map(({ name }) => name).sort()).toEqual([
      'Party',
      'Routine 1',
      'Routine 2',
      'Routine 3',
      'Siesta',
    ]);
});

it('keeps three new effects, even if requests arrive out of order', async () => {
  const random = createRandom(334);
  cloud.getRequestDelay = () => 5 * SECOND * random();

  for (const user of [alice, bob, carol]) void user.createEffect(`Effect of ${user.name}`);
  await passTime(2 * MINUTE);

  for (const { effects } of await untilSynced())
    expect(effects.map(({ label }) => label).sort()).toEqual([
      'Effect 1',
      'Effect 2',
      'Effect 3',
      'Effect of Alice',
      'Effect of Bob',
      'Effect of Carol',
    ]);
});

it('keeps two new effects, even if both users then close the app', async () => {
  const random = createRandom(1);
  cloud.getRequestDelay = () => 1.5 * SECOND * random();

  for (const user of [alice, bob])
    void user.createEffect(`Effect of ${user.name}`).then(() => user.closeApp());
  await passTime(MINUTE);

  expect(cloud.shared.effects).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ label: 'Effect of Alice' }),
      expect.objectContaining({ label: 'Effect of Bob' }),
    ]),
  );
});

it('leaves no copy of a lamp behind if two users have moved it to different rooms', async () => {
  alice.moveToRoom('Lamp 1', 'Room 2');
  bob.moveToRoom('Lamp 1', 'Room 3');
  await passTime(2 * MINUTE);

  alice.takeOutOfRoom('Lamp 1');

  await expectEverywhere({
    rooms: [
      { name: 'Room 1', devices: [] },
      { name: 'Room 2', devices: ['Lamp 2'] },
      { name: 'Room 3', devices: ['Lamp 3'] },
    ],
  });
});

it('keeps a restarted timer running while another phone records the end of its last run', async () => {
  bob.startTimer('Timer 1', 20 * SECOND);
  await passTime(19.5 * SECOND);
  bob.setConditions({ saveDelay: 3 * SECOND });
  bob.loseChannel();
  await passTime(0.6 * SECOND);

  bob.startTimer('Timer 1', 2 * HOUR);

  await expectEverywhere({ runningTimers: ['Timer 1'] });
});
