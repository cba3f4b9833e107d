import { beforeEach, describe, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createWakeupRoutine, lampTask } from '#/control/testing/schedules';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { openScreen } from '#/effects/testing/showScreens';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';

// Both tasks switch a lamp on, with a brightness of 50 % and 20 %.
const oldTask = lampTask(['lamp'], 50);
const newTask = lampTask(['new lamp'], 20);

/** A routine for 6:30 with one task. */
const routine = createWakeupRoutine([], { tasks: [oldTask] });

let home: RoutineHome;

beforeEach(async () => {
  home = await openRoutineHome();
  home.addLamps('lamp', 'new lamp');
});

it('a new name is stored on the phone, but not on lamps', async () => {
  home.openRoutine(routine);
  await userEvent.fill(home.nameField, 'Early');
  await home.save();

  expect(home.getStored(routine)?.name).toBe('Early');
  home.expectNothingSentToLamps();
});

describe('when the user adds a new lamp while the old one is out of reach,', () => {
  beforeEach(async () => {
    home.loseConnectionTo('lamp');
    home.openRoutine(routine);
    await home.addTask(newTask);
    await home.save();
  });

  it('the routine has a task for each lamp', () => {
    expect(home.getStored(routine)?.tasks).toEqual([oldTask, newTask]);
  });

  it('the new lamp stores the routine', () => {
    // The app always deletes a routine before it stores a new version.
    expect(home.takeChangesOnLamps()).toEqual(['deleted from new lamp', 'stored on new lamp']);
  });

  it('the old lamp is marked for a later update', () => {
    expect(home.getPendingRoutines('lamp')).toEqual([routine.id]);
  });
});

it('a new name doesn’t undo a new time from another phone', async () => {
  home.openRoutine(routine);
  await userEvent.fill(home.nameField, 'Early');
  home.otherPhoneSaves({ ...routine, hour: 7 });
  await home.save();

  expect(home.getStored(routine)).toEqual({ ...routine, name: 'Early', hour: 7 });
});

it('a changed task doesn’t undo a new task and a new time from another phone', async () => {
  home.openRoutine(routine);
  await home.openTask('Brightness: 50%');

  home.otherPhoneSaves({ ...routine, hour: 7, tasks: [oldTask, newTask] });
  await home.untilFormHasTask('Brightness: 20%');

  const changedTask = lampTask(['lamp'], 80);
  home.saveTask(changedTask);
  await home.save();

  expect(home.getStored(routine)).toEqual({ ...routine, hour: 7, tasks: [changedTask, newTask] });
});

it('a routine that the user removes is deleted from the phone and the lamp', async () => {
  home.openRoutine(routine);
  await home.removeRoutine();

  expect(home.getStored(routine)).toBeUndefined();
  expect(home.takeChangesOnLamps()).toContain('deleted from lamp');
});

// The form stays open while lamps delete its routine. One after the other, 60 lamps would need a minute.
it('a form closes within half a minute, even if 60 lamps delete its routine', async () => {
  home.openRoutineForLamps(60);

  await home.removeRoutine();
  expect(openScreen()).toBe(ModalRoute.EDIT_ROUTINES);

  const HALF_A_MINUTE = 30_000;
  await expect.poll(openScreen, { timeout: HALF_A_MINUTE }).toBe(Route.ROUTINES);
});
