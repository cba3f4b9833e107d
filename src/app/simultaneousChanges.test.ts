import { beforeEach, describe, expect, it } from 'vitest';
import { HOUR, passTime, passTimeUntil, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectInCloud,
  expectInTheEnd,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Several users change or create something before their phones know of each other's changes.
beforeEach(() => startSharedHome());

// Both phones save at once, so the second save undoes the first one until a phone notices.
describe('if two users change different fields at the same time,', () => {
  it('an automation keeps both changes, and its place', async () => {
    const edits = [
      alice.changeAutomation('Automation 2', { isEnabled: false }),
      bob.changeAutomation('Automation 2', { name: 'Evening' }),
    ];
    await untilDone(Promise.all(edits));

    const changed = { name: 'Evening', isEnabled: false };
    await expectInTheEnd({ automations: ['Automation 1', changed, 'Automation 3'] });
  });

  it('an automation keeps both changes, even if Bob’s phone only knows the time of Alice’s', async () => {
    const alicesEdit = alice.changeAutomation('Automation 2', { name: 'Evening' });
    // Phones save the time of a change before the change itself.
    const alicesTime = await alice.holdNext('response to a save');
    const bobsEdit = bob.changeAutomation('Automation 2', { isEnabled: false });
    const bobsTime = await bob.holdNext('response to a save');

    await alicesTime.arrive();
    await untilDone(alicesEdit);
    await bobsTime.arrive();
    await untilDone(bobsEdit); // His phone has saved the old name.

    const changed = { name: 'Evening', isEnabled: false };
    await expectInTheEnd({ automations: ['Automation 1', changed, 'Automation 3'] });
  });

  it('an effect keeps both changes, and its place', async () => {
    const edits = [
      alice.changeEffect('Effect 2', { icon: 'flame' }),
      bob.changeEffect('Effect 2', { colors: ['#ffffff'] }),
    ];
    await untilDone(Promise.all(edits));

    const changed = { icon: 'flame', colors: ['#ffffff'] };
    await expectInTheEnd({ effects: ['Effect 1', changed, 'Effect 3'] });
  });
});

describe('while Alice’s phone waits for the cloud to save her change, it keeps what Bob changes', () => {
  it('in the same automation', async () => {
    const getAutomation = () => alice.getState().automations['Automation 1'];
    const saving = alice.changeAutomation('Automation 1', { name: 'Evening' });
    const response = await alice.holdNext('response to a save');

    await untilDone(bob.changeAutomation('Automation 1', { isEnabled: false }));
    await passTime(SECOND);
    expect(getAutomation()?.isEnabled).toBe(false); // even before the response to her own change
    await response.arrive();
    await untilDone(saving);

    expect(getAutomation()).toMatchObject({ name: 'Evening', isEnabled: false });
  });

  it('in the same effect', async () => {
    const saving = alice.changeEffect('Effect 1', { icon: 'flame' });
    const response = await alice.holdNext('response to a save');

    await untilDone(bob.changeEffect('Effect 1', { colors: ['#ffffff'] }));
    await passTime(SECOND);
    expect(alice.effect('Effect 1').colors).toEqual(['#ffffff']); // even before the response to her own change
    await response.arrive();
    await untilDone(saving);

    expect(alice.effect('Effect 1')).toMatchObject({ icon: 'flame', colors: ['#ffffff'] });
  });
});

it('an effect keeps its place if Alice’s phone is notified of her change before the cloud responds to it', async () => {
  cloud.rewrite = ({ effects }) =>
    cloud.receivers.get('Alice')!.receive('syncEffects', structuredClone(effects));

  await untilDone(alice.changeEffect('Effect 2', { icon: 'flame' }));

  await expectInTheEnd({ effects: ['Effect 1', { label: 'Effect 2', icon: 'flame' }, 'Effect 3'] });
});

// The change with the latest time wins. The phones take turns, so that the test fails if either of them gets times wrong.
it('the latest name wins if two users rename a room in quick succession', async () => {
  alice.renameRoom('Room 1', 'First name');
  await passTimeUntil(() => bob.rooms().includes('First name'));
  bob.renameRoom('First name', 'Second name');
  await passTimeUntil(() => alice.rooms().includes('Second name'));
  alice.renameRoom('Second name', 'Third name');
  await passTimeUntil(() => bob.rooms().includes('Third name'));
  bob.renameRoom('Third name', 'Last name');

  await expectInTheEnd({ rooms: ['Last name', 'Room 2', 'Room 3'] });
});

it('an old notification that arrives again undoes no later changes', async () => {
  cloud.getRepeatDelay = () => 20 * SECOND;
  bob.addRoom('Cellar');
  await passTime(10 * SECOND);
  cloud.getRepeatDelay = () => 0;
  alice.addRoom('Attic');

  await letPhonesSync(); // The notification contains all rooms of its time, so the attic is missing.
  alice.addRoom('Loft'); // With this change, Alice's phone saves all rooms.

  await expectInTheEnd({ rooms: ['Room 1', 'Room 2', 'Room 3', 'Cellar', 'Attic', 'Loft'] });
});

it('phones show rooms in the same order, even if users create them at the same time', async () => {
  for (const number of [1, 2, 3, 4, 5]) {
    alice.addRoom(`Room A${number}`);
    bob.addRoom(`Room B${number}`);
    await passTime(100); // several rooms are created in the same second, but not all
  }
  await letPhonesSync();

  const roomsInCloud = cloud.storedAccount.settings.rooms.map(({ name }) => name);
  expect(roomsInCloud).toHaveLength(3 + 10); // The home had 3 rooms before.
  for (const user of [alice, bob, carol]) expect(user.rooms(), user.name).toEqual(roomsInCloud);
});

it('a timer that is started again keeps running, although other phones save its end', async () => {
  void bob.startTimer('Timer 1', 20 * SECOND);
  await passTime(20 * SECOND);

  bob.loseChannelUnnoticed(); // so that the other phones don't know that he starts the timer again
  void bob.startTimer('Timer 1', 2 * HOUR);
  const bobsSave = await bob.holdNext('save');
  const { runningUntil } = bob.timer('Timer 1');
  await passTime(3 * SECOND);
  // Other phones have saved the end of the first run.
  expectInCloud({ timers: [{ name: 'Timer 1', runningUntil: 0 }, 'Timer 2', 'Timer 3'] });
  await bobsSave.arrive();

  await expectInTheEnd({ timers: [{ name: 'Timer 1', runningUntil }, 'Timer 2', 'Timer 3'] });
});

it('a timer that one user renames while another one starts it has the new name, and keeps running', async () => {
  alice.changeTimer('Timer 1', { name: 'Eggs' });
  await untilDone(bob.startTimer('Timer 1', 2 * HOUR));
  const { runningUntil } = bob.timer('Timer 1');

  await expectInTheEnd({ timers: [{ name: 'Eggs', runningUntil }, 'Timer 2', 'Timer 3'] });
});

it('the home gets only one of two automations that users create for the same event', async () => {
  const [lamp] = cloud.storedAccount.settings.rooms[0]!.devices;
  const lampIsOn = { deviceType: 'light', state: { status: 'on' as const } };
  const triggers = [{ name: 'Lamp 1 is switched on', device: { entityInfo: [lamp!], service: lampIsOn } }];

  const creations = [
    alice.addAutomation('Welcome', { id: 'from Alice', triggers }),
    bob.addAutomation('Welcome', { id: 'from Bob', triggers }),
  ];
  await untilDone(Promise.allSettled(creations));

  await expectInTheEnd({ automations: ['Automation 1', 'Automation 2', 'Automation 3', 'Welcome'] });
});

it.each([
  ['routines', 'addRoutine'],
  ['automations', 'addAutomation'],
  ['effects', 'addEffect'],
] as const)('three %s that are created at the same time are all kept', async (list, add) => {
  const before = alice[list]();
  cloud.getRequestDelay = () => 5 * SECOND * Math.random(); // so that requests overtake each other

  await untilDone(Promise.all([alice[add]('by Alice'), bob[add]('by Bob'), carol[add]('by Carol')]));

  await expectInTheEnd();
  expect(alice[list]().toSorted()).toEqual([...before, 'by Alice', 'by Bob', 'by Carol']);
});

describe('if the phones of Alice and Bob choose the same number for new effects, and Bob’s is saved first', () => {
  const getEffectsInCloud = () => cloud.storedAccount.effects.map(({ id, label }) => `${id} ${label}`).sort();
  let savingFire: Promise<unknown>;

  beforeEach(async () => {
    alice.setConditions({ saveDelay: 3 * SECOND });
    savingFire = alice.addEffect('Fire'); // Her phone chooses a number at once.
    savingFire.catch(() => {}); // The tests handle the error later.
    await untilDone(bob.addEffect('Water'));
    bob.closeApp(); // so that his phone can't solve the conflict
  });

  it('Alice’s effect gets the next number', async () => {
    expect(getEffectsInCloud()).toEqual(['100 Water', '150 Effect 1', '151 Effect 2', '152 Effect 3']);

    await untilDone(savingFire);
    alice.closeApp(); // so that her phone can't correct anything afterwards
    await letPhonesSync();

    expect(getEffectsInCloud()).toEqual([
      '100 Water',
      '101 Fire',
      '150 Effect 1',
      '151 Effect 2',
      '152 Effect 3',
    ]);
  });

  it('Alice sees an error if her phone can’t read the home to find another number', async () => {
    cloud.faults.add({ what: 'GET /settings', status: 200, body: 'unreadable' });

    await expect(untilDone(savingFire)).rejects.toThrow('The response does not come from the cloud');
  });
});
