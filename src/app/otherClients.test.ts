import { beforeEach, describe, expect, it } from 'vitest';
import { createWakeupRoutine } from '#/control/testing/schedules';
import { effectActions } from '#/devices/effects/effectsSlice';
import { HOUR, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  cloud,
  expectInTheEnd,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Somebody changes the home with another maker's app, which overwrites whole lists in the cloud. Unlike
 * our app, it doesn't save when it has changed something.
 */
beforeEach(() => startSharedHome());

it('a room that the other app removes disappears, even if Alice has renamed it', async () => {
  alice.renameRoom('Room 2', 'Bath');
  await passTime(HOUR);

  const { settings } = cloud.storedAccount;
  settings.rooms = settings.rooms.filter(({ name }) => name !== 'Bath');

  await expectInTheEnd({ rooms: ['Room 1', 'Room 3'] });
});

// The phone stores when a scene ends. Before it saves that, it reads the effects again.
it('a scene that the other app has removed disappears from Alice’s phone when she starts it', async () => {
  const { id } = alice.effect('Effect 1');
  cloud.storedAccount.effects = cloud.storedAccount.effects.filter(({ label }) => label !== 'Effect 1');

  alice.dispatch(effectActions.updateEffect({ id, running_until: 1 }));
  await passTime(SECOND);

  expect(alice.effects()).toEqual(['Effect 2', 'Effect 3']);
});

// Phones restore the home if the cloud has lost it. So they must not take an empty home for a lost one.
it('a home stays empty after the other app has removed the last things in it', async () => {
  for (const number of [1, 2, 3]) {
    alice.removeRoom(`Room ${number}`);
    alice.removeGroup(`Group ${number}`);
    alice.removeRoutine(`Routine ${number}`);
    alice.removeTimer(`Timer ${number}`);
  }
  for (const lamp of alice.devices()) alice.removeDevice(lamp);
  await letPhonesSync();

  cloud.storedAccount.settings.automations = [];

  await expectInTheEnd({
    rooms: [],
    deviceGroups: [],
    devices: [],
    routines: [],
    timers: [],
    automations: [],
  });
});

// Lamps store routines by their numbers, so each app gives a new routine a free one.
it('a routine that the other app adds is kept, even if it has the number of a removed one', async () => {
  const { id } = alice.routine('Routine 3');
  alice.removeRoutine('Routine 3');
  await letPhonesSync();

  const party = createWakeupRoutine(['Lamp 1'], { id, name: 'Party' });
  cloud.storedAccount.settings.routines.push(party);

  await expectInTheEnd({ routines: ['Routine 1', 'Routine 2', 'Party'] });
});

// Our app saves the time of each change in the configuration, and compares these times to find the latest change.
describe('even if the other app deletes the times of all changes,', () => {
  beforeEach(async () => {
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();
  });

  it('a room gets the name that the other app has given it', async () => {
    const { settings } = cloud.storedAccount;
    settings.rooms[0]!.name = 'Attic'; // was "Hall"
    settings.configuration = {};

    await expectInTheEnd({ rooms: ['Attic', 'Room 2', 'Room 3'] });
  });

  it('a lamp that the other app removes disappears, although it has just sent a report to Alice’s phone', async () => {
    alice.receiveReport('Lamp 2');

    const { settings } = cloud.storedAccount;
    settings.devices = settings.devices.filter(({ name }) => name !== 'Lamp 2');
    settings.configuration = {};

    await expectInTheEnd({ devices: ['Lamp 1', 'Lamp 3'], rooms: ['Hall', 'Room 2', 'Room 3'] });
  });
});
