import { beforeEach, describe, expect, it } from 'vitest';
import { homeInStore } from './testing/virtualHome/sharedHome';
import type { VirtualUser } from './testing/virtualHome/VirtualUser';
import { passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  type ExpectedHome,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Alice changes something, and closes the app. Bob then changes the same thing. When Alice opens the app again, her
 * phone must not undo Bob's change.
 *
 * The home has 'Routine 1' at 7 o'clock, 'Lamp 1', 'Timer 1', and two more of each.
 */
beforeEach(startSharedHome);

interface Scenario {
  alice: () => void;
  bob: () => void;
  expected: ExpectedHome;
}

async function expectBobsChangeToWin(
  scenario: Scenario,
  { alicesSaveGetsLost }: { alicesSaveGetsLost: boolean },
): Promise<void> {
  if (alicesSaveGetsLost) alice.loseSaves(); // Bob's phone still receives her change on the live channel.
  scenario.alice();
  await passTime(5 * SECOND); // too short for Bob's phone to save her lost change
  expect(homeOn(bob)).toEqual(homeOn(alice));
  alice.closeApp();

  scenario.bob();
  await letPhonesSync();

  if (alicesSaveGetsLost) alice.allowSaves();
  await alice.openApp();

  await expectEverywhere(scenario.expected);
}

const NEW_KEY = 'f'.repeat(32);

const scenarios: Record<string, Scenario> = {
  // If both changes had the same time, the same hour would always win. So both orders are tested.
  'Alice moves a routine to 23 o’clock, and Bob moves it to 21 o’clock': {
    alice: () => alice.changeRoutine('Routine 1', { hour: 23 }),
    bob: () => bob.changeRoutine('Routine 1', { hour: 21 }),
    expected: { routines: [{ name: 'Routine 1', hour: 21 }, 'Routine 2', 'Routine 3'] },
  },
  'Alice moves a routine to 21 o’clock, and Bob moves it to 23 o’clock': {
    alice: () => alice.changeRoutine('Routine 1', { hour: 21 }),
    bob: () => bob.changeRoutine('Routine 1', { hour: 23 }),
    expected: { routines: [{ name: 'Routine 1', hour: 23 }, 'Routine 2', 'Routine 3'] },
  },
  'Alice removes a routine, and Bob creates one with the same id': {
    alice: () => alice.removeRoutine('Routine 1'),
    bob: () => bob.addRoutine('Party', { id: 201 }), // the id of "Routine 1"
    expected: { routines: ['Party', 'Routine 2', 'Routine 3'] },
  },
  'Alice removes a lamp, and Bob sets it up again': {
    alice: () => alice.removeDevice('Lamp 1'),
    bob: () => bob.setUpLamp('Lamp 1', { aesKey: NEW_KEY }),
    expected: { devices: [{ name: 'Lamp 1', aesKey: NEW_KEY }, 'Lamp 2', 'Lamp 3'] },
  },
};

describe('Bob’s change wins if', () => {
  it.each(Object.entries(scenarios))('%s', (_, scenario) =>
    expectBobsChangeToWin(scenario, { alicesSaveGetsLost: false }),
  );
});

describe('Bob’s change wins, although Alice’s save gets lost, if', () => {
  it.each(Object.entries(scenarios))('%s', (_, scenario) =>
    expectBobsChangeToWin(scenario, { alicesSaveGetsLost: true }),
  );
});

// This only holds for changes that the cloud has confirmed. Alice's phone saves all others again.
describe('Bob’s change wins, even if it undoes Alice’s:', () => {
  it.each<[string, Scenario]>([
    [
      'Alice moves a routine to 23 o’clock, and Bob moves it back',
      {
        alice: () => alice.changeRoutine('Routine 1', { hour: 23 }),
        bob: () => bob.changeRoutine('Routine 1', { hour: 7 }),
        expected: { routines: [{ name: 'Routine 1', hour: 7 }, 'Routine 2', 'Routine 3'] },
      },
    ],
    [
      'Alice creates a routine, and Bob removes it',
      {
        alice: () => alice.addRoutine('Party'),
        bob: () => bob.removeRoutine('Party'),
        expected: { routines: ['Routine 1', 'Routine 2', 'Routine 3'] },
      },
    ],
    [
      'Alice creates a timer, and Bob removes it',
      {
        alice: () => alice.addTimer('Tea'),
        bob: () => bob.removeTimer('Tea'),
        expected: { timers: ['Timer 1', 'Timer 2', 'Timer 3'] },
      },
    ],
  ])('%s', (_, scenario) => expectBobsChangeToWin(scenario, { alicesSaveGetsLost: false }));
});

const homeOn = ({ phone }: VirtualUser) => homeInStore(phone.store.getState());
