/*
 * Checks that a lamp ends up with the right routines after it missed a change. Each test gives the
 * lamp a routine at 06:30, puts it out of reach and changes or removes the routine, then brings
 * the lamp back and compares its list after a fixed wait. The groups add a restart, a cloud outage
 * or both, since these decide whether a removal may go ahead at once.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { RoutineHome } from './testing/RoutineHome';

// If the user changes a routine while its lamp is out of reach, the lamp gets the change later.

let home: RoutineHome;
beforeEach(() => {
  home = new RoutineHome();
});
afterEach(() => home.close());

describe('after a restart of the app,', () => {
  it('a lamp that comes back gets the new time of a routine', async () => {
    await home.userAddsRoutine('06:30');
    home.lampGoesOutOfReach();
    home.userChangesRoutine({ from: '06:30', to: '09:30' });
    // The restart follows the change, so the correction has to outlast the running app.
    home.appRestarts();

    await home.lampComesBack();
    await home.seconds(30);

    // The exact list also proves that the old 06:30 entry is gone.
    expect(home.routinesOnLamp()).toEqual(['09:30']);
  });

  it('a lamp that comes back loses a removed routine', async () => {
    // The lamp must hold the routine first, or the empty list at the end would prove nothing.
    await home.userAddsRoutine('06:30');
    home.lampGoesOutOfReach();
    home.userRemovesRoutine('06:30');
    home.appRestarts();

    await home.lampComesBack();
    await home.seconds(10);

    expect(home.routinesOnLamp()).toEqual([]);
  });
});

describe('while the cloud is down,', () => {
  it('a lamp that comes back loses a removed routine', async () => {
    await home.userAddsRoutine('06:30');
    home.cloudGoesDown();
    home.lampGoesOutOfReach();
    home.userRemovesRoutine('06:30');
    await home.minutes(1);

    await home.lampComesBack();
    // The cloud is still down here, so the removal can't have relied on it.
    await home.seconds(3);

    expect(home.routinesOnLamp()).toEqual([]);
    expect(home.hasWorkLeft()).toBe(false);
  });

  it('the removal of a routine doesn’t wait for the cloud, even if an earlier check of the routine does', async () => {
    await home.userAddsRoutine('06:30');
    home.cloudGoesDown();
    home.appChecksRoutine('06:30'); // This check waits for the cloud.
    await home.minutes(1);

    home.lampGoesOutOfReach();
    home.userRemovesRoutine('06:30');
    await home.minutes(1);
    await home.lampComesBack();
    await home.seconds(3);

    expect(home.routinesOnLamp()).toEqual([]);
    // The earlier check must be settled too, although the cloud never came back.
    expect(home.hasWorkLeft()).toBe(false);
  });
});

// The cloud lists the routines of all phones.
describe('after a restart while the cloud is down, a lamp that comes back', () => {
  it('keeps a removed routine until the app has read the cloud, as another phone may have added it again', async () => {
    await home.userAddsRoutine('06:30');
    home.lampGoesOutOfReach();
    home.userRemovesRoutine('06:30', { savedInCloud: true });
    home.cloudGoesDown();
    home.appRestarts();

    await home.lampComesBack();
    await home.minutes(1);
    // The lamp has been in reach for a minute, so only the unread cloud holds the removal back.
    expect(home.routinesOnLamp()).toEqual(['06:30']);

    home.cloudLists([]); // No phone has added the routine again.
    await home.minutes(1);
    expect(home.routinesOnLamp()).toEqual([]);
  });

  it('loses a removed routine at once if no other phone can know of the removal', async () => {
    await home.userAddsRoutine('06:30');
    home.lampGoesOutOfReach();
    home.cloudGoesDown();
    home.userRemovesRoutine('06:30', { savedInCloud: false }); // So no other phone can have added it again.
    home.appRestarts();

    await home.lampComesBack();
    await home.seconds(5);

    expect(home.routinesOnLamp()).toEqual([]);
  });
});
