import { afterEach, beforeEach, expect, it } from 'vitest';
import { RoutineHome } from './testing/RoutineHome';

let home: RoutineHome;
beforeEach(() => {
  home = new RoutineHome({ roomFor: 1 }); // The lamp can store a single routine.
});
afterEach(() => home.close());

it('a full lamp gets a second routine when the first one is removed', async () => {
  await home.userAddsRoutine('06:30');
  await home.userAddsRoutine('09:30');
  await home.minutes(1);
  expect(home.routinesOnLamp()).toEqual(['06:30']);
  expect(home.hasWorkLeft()).toBe(true);

  home.userRemovesRoutine('06:30');
  await home.seconds(5);
  expect(home.routinesOnLamp()).toEqual(['09:30']);
  expect(home.hasWorkLeft()).toBe(false);
});

it('the app doesn’t send a routine again and again to a full lamp', async () => {
  await home.userAddsRoutine('06:30');
  home.lampGoesOutOfReach();
  await home.userAddsRoutine('09:30');

  await home.lampComesBack(); // It gets the second routine, and refuses it.
  await home.minutes(1);
  home.userRenamesLamp(); // With each change of a lamp, the app looks for routines that it still has to send.
  await home.seconds(5);

  expect(home.countDeliveries('09:30')).toBe(1);
});

it('a lamp gets its routine after another phone’s routine has filled the lamp for a moment', async () => {
  home.lampGoesOutOfReach();
  await home.userAddsRoutine('06:30');
  home.otherPhoneIsFasterWith('09:30');
  await home.lampComesBack();
  await home.appFindsOnLamp(['09:30']); // There is no room for the user's routine.

  home.otherPhoneDeletesRoutine('09:30');
  await home.appFindsOnLamp([]); // Now there is room again.
  await home.seconds(5);

  expect(home.routinesOnLamp()).toEqual(['06:30']);
});
