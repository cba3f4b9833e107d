import { describe, expect, it } from 'vitest';
import { interceptRequests } from './testing/virtualHome/interceptRequests';
import { homeInStore } from './testing/virtualHome/sharedHome';
import type { VirtualUser } from './testing/virtualHome/VirtualUser';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import { alice, bob, cloud, type ExpectedHome, expectEverywhere } from './testing/virtualHome/virtualUsers';

/*
 * Alice changes something, and closes the app. Bob then changes the same thing. When Alice opens the app again, her
 * phone must not undo Bob's change.
 */

interface Scenario {
  alice: () => void;
  bob: () => void;
  expected: ExpectedHome;
}

const NEW_KEY = 'f'.repeat(32);

const scenarios: Record<string, Scenario> = {
  // If both changes got the same timestamp, the same hour would always win, whichever came last. So both orders are
  // tested.
  'moves a routine to 23 o’clock, and Bob moves it to 21 o’clock': {
    alice: () => alice.changeRoutine('Routine 1', { hour: 23 }),
    bob: () => bob.changeRoutine('Routine 1', { hour: 21 }),
    expected: { routines: [{ name: 'Routine 1', hour: 21 }, 'Routine 2', 'Routine 3'] },
  },
  'moves a routine to 21 o’clock, and Bob moves it to 23 o’clock': {
    alice: () => alice.changeRoutine('Routine 1', { hour: 21 }),
    bob: () => bob.changeRoutine('Routine 1', { hour: 23 }),
    expected: { routines: [{ name: 'Routine 1', hour: 23 }, 'Routine 2', 'Routine 3'] },
  },
  'removes a routine, and Bob creates one with the same number': {
    alice: () => alice.removeRoutine('Routine 1'),
    bob: () => bob.addRoutine(201, 'Party'),
    expected: { routines: ['Party', 'Routine 2', 'Routine 3'] },
  },
  'removes a lamp, and Bob sets it up again': {
    alice: () => alice.removeDevice('Lamp 1'),
    bob: () => bob.setUpLamp('Lamp 1', { aesKey: NEW_KEY }),
    expected: { devices: [{ name: 'Lamp 1', aesKey: NEW_KEY }, 'Lamp 2', 'Lamp 3'] },
  },
};

/** Here, Bob restores what was there before Alice's change. */
const restoringScenarios: Record<string, Scenario> = {
  'moves a routine to 23 o’clock, and Bob moves it back': {
    alice: () => alice.changeRoutine('Routine 1', { hour: 23 }),
    bob: () => bob.changeRoutine('Routine 1', { hour: 7 }),
    expected: { routines: [{ name: 'Routine 1', hour: 7 }, 'Routine 2', 'Routine 3'] },
  },
  'creates a routine, and Bob removes it': {
    alice: () => alice.addRoutine(204, 'Party'),
    bob: () => bob.removeRoutine('Party'),
    expected: { routines: ['Routine 1', 'Routine 2', 'Routine 3'] },
  },
  'creates a timer, and Bob removes it': {
    alice: () => alice.addTimer(4, 'Tea'),
    bob: () => bob.removeTimer('Tea'),
    expected: { timers: ['Timer 1', 'Timer 2', 'Timer 3'] },
  },
};

describe('keeps the later change if Alice', () => {
  it.each(Object.entries({ ...scenarios, ...restoringScenarios }))('%s', async (_, scenario) => {
    scenario.alice();
    await passTime(MINUTE);
    expect(homeOn(bob)).toEqual(homeOn(alice));
    alice.closeApp();

    scenario.bob();
    await passTime(MINUTE);
    await alice.openApp();

    await expectEverywhere(scenario.expected);
  });
});

// A phone can't notice that its change was undone if it doesn't know whether the cloud has ever had the change. So the
// restoring scenarios are missing here.
describe('keeps the later change, although the cloud has not confirmed the first one, if Alice', () => {
  it.each(Object.entries(scenarios))('%s', async (_, scenario) => {
    const restoreCloud = interceptRequests(cloud, ({ user, method, proceed }) =>
      user === alice.name && method !== 'GET' ? new Promise(() => {}) : proceed(),
    );
    scenario.alice();
    await passTime(5 * SECOND);
    expect(homeOn(bob)).toEqual(homeOn(alice)); // phones notify each other without waiting for the cloud
    alice.closeApp();
    restoreCloud();

    await passTime(MINUTE);
    scenario.bob();
    await passTime(MINUTE);
    await alice.openApp();

    await expectEverywhere(scenario.expected);
  });
});

const homeOn = ({ phone }: VirtualUser) => homeInStore(phone.store.getState());
