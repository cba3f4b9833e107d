import { beforeEach, expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { lampTask } from '#/control/testing/schedules';
import { button } from '#/effects/testing/showScreens';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';

// In the form of a new routine, users add tasks for their devices. Each device can have one task, and is available until
// then.

let home: RoutineHome;

beforeEach(async () => {
  home = await openRoutineHome();
  home.addLamps('lamp', 'other lamp');
  home.openNewRoutine();
  await home.untilFormShowsAvailableDevices(2);
});

it('a device is no longer available once it has a task', async () => {
  await home.addTask(lampTask(['lamp']));
  await home.untilFormShowsAvailableDevices(1);
});

it('a purifier is still available if its task only says what lamps do', async () => {
  home.addPurifier('purifier');
  await home.untilFormShowsAvailableDevices(3);

  await home.addTask(lampTask(['lamp', 'purifier']));
  await home.untilFormShowsAvailableDevices(2);

  await home.openNewTask();
  expect(home.getDevicesWithTask()).toEqual(['lamp']);
});

it('a task is dropped if another phone removes its device', async () => {
  await home.fillIn({ name: 'Wakeup', day: 'Monday', lamps: ['lamp'] });
  await expect.element(home.saveButton).toBeEnabled();

  home.otherPhoneRemovesDevice('lamp');

  await expect.element(home.saveButton).toBeDisabled(); // without a task, there is nothing to save
});

it('a task is dropped even if the user is editing it while another phone removes its device', async () => {
  await home.fillIn({ name: 'Wakeup', day: 'Monday', lamps: ['lamp'] });
  await userEvent.click(button(/^lamp/)); // opens the task

  home.otherPhoneRemovesDevice('lamp');
  home.saveTask(lampTask(['lamp']));

  await home.untilFormShowsAvailableDevices(1); // the other lamp
  await expect.element(home.saveButton).toBeDisabled();
});
