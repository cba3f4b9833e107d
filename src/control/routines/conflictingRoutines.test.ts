import { afterEach, beforeEach, expect, it } from 'vitest';
import { SharedRoutineHome } from './testing/SharedRoutineHome';

// Each phone sends its routines to the lamp itself. If two phones disagree, the lamp may have got the wrong version.

let home: SharedRoutineHome;
beforeEach(() => {
  home = new SharedRoutineHome();
});
afterEach(() => home.close());

it('a lamp gets the new time of a routine that another phone has changed', async () => {
  await home.userAddsRoutine('06:30');
  expect(home.routinesOnLamp()).toEqual(['06:30']);

  home.otherPhoneChangesRoutine({ from: '06:30', to: '09:30' }); // That phone can't reach the lamp.
  await home.seconds(5);

  expect(home.routinesOnLamp()).toEqual(['09:30']);
});

it('a lamp stores a routine under its new number if another phone has used the old one', async () => {
  await home.userAddsRoutine('06:30');
  expect(home.numberedRoutinesOnLamp()).toEqual({ 201: '06:30' });

  home.appChangesNumber('06:30', { from: 201, to: 202 }); // 201 now belongs to a routine of the other phone.
  await home.seconds(10);

  expect(home.numberedRoutinesOnLamp()).toEqual({ 202: '06:30' });
});

it('a lamp loses a removed routine, however often another phone sends it again', async () => {
  await home.userAddsRoutine('06:30');
  home.userRemovesRoutine('06:30', { savedInCloud: false }); // So the other phone still has the routine.
  await home.seconds(15); // Usually, the cloud has got a removal by then.

  home.otherPhoneSendsRoutine('06:30');
  await home.appFindsInCloud(['06:30']); // The removal isn't there yet.
  await home.seconds(10);
  expect(home.routinesOnLamp()).toEqual([]);

  home.otherPhoneSendsRoutine('06:30');
  await home.appFindsInCloud([]); // The removal has been saved at last.
  await home.seconds(10);
  expect(home.routinesOnLamp()).toEqual([]);
});
