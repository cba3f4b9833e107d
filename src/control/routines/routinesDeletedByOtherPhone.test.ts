import { afterEach, beforeEach, expect, it } from 'vitest';
import { SharedRoutineHome } from './testing/SharedRoutineHome';

// Phones delete unknown routines from the lamps. That is a mistake if the user has just added the routine on another
// phone. The app on that phone then sends the routine again.

let home: SharedRoutineHome;
beforeEach(() => {
  home = new SharedRoutineHome();
});
afterEach(() => home.close());

it('a lamp gets back a routine that another phone has deleted by mistake', async () => {
  await home.userAddsRoutine('06:30', { savedInCloud: false }); // So the other phone doesn't know the routine.

  home.otherPhoneRemovesRoutine('06:30');
  await home.seconds(5);

  expect(home.routinesOnLamp()).toEqual(['06:30']);
});

it('a lamp doesn’t get back a routine that another phone has deleted on purpose', async () => {
  await home.userAddsRoutine('06:30', { savedInCloud: true }); // So the other phone knows the routine.

  home.otherPhoneRemovesRoutine('06:30');
  await home.seconds(5);

  expect(home.routinesOnLamp()).toEqual([]);
});

it('a lamp out of the app’s reach gets back its routine later', async () => {
  await home.userAddsRoutine('06:30', { savedInCloud: false });
  home.lampGoesOutOfReach();
  home.otherPhoneRemovesRoutine('06:30'); // by mistake
  await home.seconds(5);
  expect(home.routinesOnLamp()).toEqual([]);

  await home.lampComesBack();
  await home.seconds(5);

  expect(home.routinesOnLamp()).toEqual(['06:30']);
});
