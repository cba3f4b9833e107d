import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { createWakeupRoutine, lampTask } from '#/control/testing/schedules';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { button, openScreen } from '#/effects/testing/showScreens';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';

// A routine runs tasks at a time on some days. A task says what some devices do. The first routine has
// the id 201, and the last possible one 299.

let home: RoutineHome;

beforeEach(async () => {
  home = await openRoutineHome();
  home.addLamps('lamp', 'other lamp');
  const mondayAt7_15 = new Date(2026, 5, 1, 7, 15);
  vi.setSystemTime(mondayAt7_15);
  home.openNewRoutine();
});
afterEach(() => void vi.useRealTimers());

describe('a new routine', () => {
  it('can be saved once it has a name, a day and a task', async () => {
    await userEvent.fill(home.nameField, 'Wakeup');
    await userEvent.click(button('Monday'));
    await expect.element(home.saveButton).toBeDisabled();

    await home.addTask(lampTask(['lamp']));
    await expect.element(home.saveButton).toBeEnabled();
  });

  it('runs at the current time, unless the user changes that', async () => {
    await home.fillIn({ name: 'Wakeup', day: 'Monday', lamps: ['lamp'] });
    await home.save();

    expect(Object.values(home.getAllStored())).toMatchObject([
      { name: 'Wakeup', isEnabled: true, dayOfWeek: [1], hour: 7, minute: 15 },
    ]);
  });

  it('is also stored on its lamps', async () => {
    await home.fillIn({ name: 'Wakeup', day: 'Monday', lamps: ['lamp'] });
    await home.save();

    expect(home.takeChangesOnLamps()).toContain('stored on lamp');
  });

  it('is stored only once by a double tap', async () => {
    await home.fillIn({ name: 'Wakeup', day: 'Monday', lamps: ['lamp'] });
    await userEvent.dblClick(home.saveButton);
    await expect.poll(openScreen).toBe(Route.ROUTINES);

    expect(Object.keys(home.getAllStored())).toEqual(['201']);
  });

  it('gets a number after its name if another routine has the same name', async () => {
    home.otherPhoneSaves(createWakeupRoutine([], { name: 'Wakeup' }));

    await home.fillIn({ name: ' Wakeup ', day: 'Monday', lamps: ['lamp'] }); // the outer spaces don't count
    await home.save();

    expect(Object.values(home.getAllStored())).toMatchObject([{ name: 'Wakeup' }, { name: 'Wakeup 2' }]);
  });
});

// A newer version of the app may have saved routines that this one can't read. Their ids are taken as well.
describe('next to routines of a newer app, a new routine', () => {
  it('gets the first free id', async () => {
    home.otherPhoneSaves(createWakeupRoutine([], { id: 201 }));
    home.receiveRoutinesOfNewerApp([202]);

    await home.fillIn({ name: 'Late', day: 'Monday', lamps: ['lamp'] });
    await home.save();

    expect(Object.keys(home.getAllStored())).toEqual(['201', '203']);
  });

  it('is refused with an alert if there is no free id', async () => {
    const allIds = Array.from({ length: 99 }, (_, index) => 201 + index);
    home.receiveRoutinesOfNewerApp(allIds);

    await home.fillIn({ name: 'One more', day: 'Monday', lamps: ['lamp'] });
    await userEvent.click(home.saveButton);

    await expect.element(page.getByRole('alertdialog', { name: 'No more fit' })).toBeVisible();
    await userEvent.click(button('OK'));
  });
});

describe('if the lamp already has a routine at 7:15 on weekdays, a new one for 7:15', () => {
  beforeEach(() => {
    const onWeekdays = createWakeupRoutine([], {
      id: 201,
      dayOfWeek: [1, 2, 3, 4, 5],
      hour: 7,
      minute: 15,
      tasks: [lampTask(['other lamp']), lampTask(['lamp'])],
      isEnabled: false, // the user can switch it on again at any time
    });
    home.otherPhoneSaves(onWeekdays);
  });

  it('can’t run on a Monday', async () => {
    await home.fillIn({ name: 'Late', day: 'Monday', lamps: ['lamp'] });
    await userEvent.click(home.saveButton);

    await expect.element(page.getByText(/^Only 1 routine task/)).toBeVisible();
    await userEvent.click(button('OK'));
    expect(openScreen()).toBe(ModalRoute.ADD_ROUTINE);
    expect(Object.keys(home.getAllStored())).toEqual(['201']);
  });

  it('can run on a Saturday', async () => {
    await home.fillIn({ name: 'Late', day: 'Saturday', lamps: ['lamp'] });
    await home.save();

    expect(Object.keys(home.getAllStored())).toEqual(['201', '202']);
  });
});
