import { afterEach, beforeEach, expect, it } from 'vitest';
import { RoutineHome } from './testing/RoutineHome';

// Several phones send routines to the same lamp. The app must not undo what another phone has just done there.

let home: RoutineHome;
beforeEach(() => {
  home = new RoutineHome();
});
afterEach(() => home.close());

it('a lamp keeps a routine that another phone has just added', async () => {
  await home.appFindsInCloud([]);
  home.otherPhoneSendsRoutine('06:30');
  home.cloudLists(['06:30']);

  home.appChecksRoutine('06:30'); // It doesn't know this routine, so it has to read the cloud again.
  await home.seconds(5);

  expect(home.routinesOnLamp()).toEqual(['06:30']);
});

it('a lamp keeps another phone’s routine even if the cloud gets that routine five seconds later', async () => {
  await home.appFindsInCloud([]);
  home.otherPhoneSendsRoutine('06:30');

  home.appChecksAllRoutines(); // It finds a routine on the lamp that nobody seems to have.
  await home.seconds(5);
  home.cloudLists(['06:30']);
  await home.minutes(1);

  expect(home.routinesOnLamp()).toEqual(['06:30']);
});

it('a lamp doesn’t get back a routine that another phone has replaced while the cloud was down', async () => {
  await home.userAddsRoutine('06:30');
  home.cloudGoesDown();
  home.otherPhoneDeletesRoutine('06:30');
  home.otherPhoneSendsRoutine('09:30');

  home.appChecksAllRoutines(); // It still has the old routine, which is missing on the lamp.
  await home.minutes(1);
  expect(home.routinesOnLamp()).toEqual(['09:30']);

  home.cloudLists(['09:30']);
  await home.minutes(1);
  expect(home.routinesOnLamp()).toEqual(['09:30']);
});
