import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { keepLeftOut, readSettingsPart } from '#/communication/cloud/document/settingsRecords';
import { openTestControls } from '#/control/testing/openTestControls';
import { createWakeupRoutine, lampTask } from '#/control/testing/schedules';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { saveTask } from '#/effects/testing/choose';
import {
  button,
  EmptyScreen,
  openScreen,
  openScreenParams,
  showScreens,
} from '#/effects/testing/showScreens';
import { takeRoutineChanges } from '../testing/takeRoutineChanges';
import { AddNewRoutineScreen } from './AddNewRoutineScreen';

/* A routine runs tasks at a time on some days. A task says what some devices do. The home has two lamps. */

const screens = {
  [Route.ROUTINES]: EmptyScreen,
  [ModalRoute.ADD_ROUTINE]: AddNewRoutineScreen,
  [ModalRoute.EDIT_TASK]: EmptyScreen,
};

const name = page.getByLabelText('Name');
const save = button('Save routine');
const untilClosed = () => expect.poll(openScreen).toBe(Route.ROUTINES);

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  keepRoutinesOfNewerApp([]);
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.addDevice('other lamp', {}, { onboardingComplete: true });
  await showScreens(home, screens);
});

describe('a new routine', () => {
  beforeEach(() => {
    const mondayAt7_15 = new Date(2026, 5, 1, 7, 15);
    vi.setSystemTime(mondayAt7_15);
    navigate(ModalRoute.ADD_ROUTINE);
  });
  afterEach(() => void vi.useRealTimers());

  it('can be saved once it has a name, a day and a task', async () => {
    await userEvent.fill(name, 'Wakeup');
    await userEvent.click(button('Monday'));
    await expect.element(save).toBeDisabled();

    await addTaskFor(['lamp']);
    await expect.element(save).toBeEnabled();
  });

  it('runs at the current time, unless the user changes that', async () => {
    await fillIn({ name: 'Wakeup', day: 'Monday', devices: ['lamp'] });
    await userEvent.click(save);
    await untilClosed();
    expect(Object.values(stored())).toMatchObject([
      { name: 'Wakeup', isEnabled: true, dayOfWeek: [1], hour: 7, minute: 15 },
    ]);
  });

  it('is stored only once by a double tap', async () => {
    await fillIn({ name: 'Wakeup', day: 'Monday', devices: ['lamp'] });
    await userEvent.dblClick(save);
    await untilClosed();

    expect(Object.keys(stored())).toEqual(['201']);
  });

  it('gets another id and name if the first ones are taken', async () => {
    home.store.dispatch(routineActions.addRoutine(createWakeupRoutine([], { id: 201, name: 'Wakeup' })));
    keepRoutinesOfNewerApp([202]);

    await fillIn({ name: ' Wakeup ', day: 'Monday', devices: ['lamp'] });
    await userEvent.click(save);
    await untilClosed();

    expect(Object.keys(stored())).toEqual(['201', '203']);
    expect(stored()[203]!.name).toBe('Wakeup 2');
  });

  it('is stored on its devices', async () => {
    await fillIn({ name: 'Wakeup', day: 'Monday', devices: ['lamp'] });
    await userEvent.click(save);
    await untilClosed();
    expect(takeRoutineChanges(home)).toContain('stored on lamp');
  });

  it('is refused with an alert if there is no free id', async () => {
    const allIds = Array.from({ length: 99 }, (_, index) => 201 + index);
    keepRoutinesOfNewerApp(allIds);

    await fillIn({ name: 'One more', day: 'Monday', devices: ['lamp'] });
    await userEvent.click(save);

    await expect.element(page.getByRole('alertdialog', { name: 'No more fit' })).toBeVisible();
    await userEvent.click(button('OK'));
  });

  describe('at the time of the lamp’s other routine, which is for weekdays and switched off,', () => {
    const onWeekdays = createWakeupRoutine([], {
      id: 201,
      dayOfWeek: [1, 2, 3, 4, 5],
      hour: 7,
      minute: 15,
      tasks: [lampTask(['other lamp']), lampTask(['lamp'])],
      isEnabled: false,
    });
    beforeEach(() => void home.store.dispatch(routineActions.addRoutine(onWeekdays)));

    it('can’t run on a Monday', async () => {
      await fillIn({ name: 'Late', day: 'Monday', devices: ['lamp'] });
      await userEvent.click(save);

      await expect.element(page.getByText(/^Only 1 routine task/)).toBeVisible();
      await userEvent.click(button('OK'));
      expect(openScreen()).toBe(ModalRoute.ADD_ROUTINE);
      expect(Object.keys(stored())).toEqual(['201']);
    });

    it('can run on a Saturday', async () => {
      await fillIn({ name: 'Late', day: 'Saturday', devices: ['lamp'] });
      await userEvent.click(save);
      await untilClosed();
      expect(Object.keys(stored())).toEqual(['201', '202']);
    });
  });
});

describe('while a new routine is open, its form', () => {
  const availableDevices = (count: number) => page.getByText(`Available devices: ${count}`);
  beforeEach(async () => {
    navigate(ModalRoute.ADD_ROUTINE);
    await expect.element(availableDevices(2)).toBeVisible();
  });

  it('counts a device as available until it has a task', async () => {
    await addTaskFor(['lamp']);
    await expect.element(availableDevices(1)).toBeVisible();
  });

  it('counts a device as available if its task says nothing for its type', async () => {
    home.addDevice('purifier', {}, { onboardingComplete: true, productId: ProductIds.AIR_PUVRA });
    await expect.element(availableDevices(3)).toBeVisible();

    await addTaskFor(['lamp', 'purifier']); // the task only says what lamps do
    await expect.element(availableDevices(2)).toBeVisible();

    await openNewTask();
    expect(openScreenParams()).toMatchObject({ alreadyTaskedDevices: ['lamp'] });
  });

  it('drops a task whose devices another phone removes', async () => {
    await fillIn({ name: 'Wakeup', day: 'Monday', devices: ['lamp'] });
    await expect.element(save).toBeEnabled();
    removeDevice('lamp');
    await expect.element(save).toBeDisabled();
  });

  it('drops such a task even if the user is editing it', async () => {
    await fillIn({ name: 'Wakeup', day: 'Monday', devices: ['lamp'] });
    await userEvent.click(button(/^lamp/));
    removeDevice('lamp');
    saveTask(lampTask(['lamp']));

    await expect.element(availableDevices(1)).toBeVisible();
    await expect.element(save).toBeDisabled();
  });
});

/** The phone keeps routines that only a newer version of the app can read. Their ids count as taken. */
function keepRoutinesOfNewerApp(ids: number[]) {
  const routines = ids.map((id) => ({ id, tasks: 'in a new format' }));
  keepLeftOut('token', readSettingsPart('token', { routines }));
}

function stored() {
  return home.store.getState().routines;
}

async function fillIn(routine: { name: string; day: string; devices: string[] }) {
  await userEvent.fill(name, routine.name);
  await userEvent.click(button(routine.day));
  await addTaskFor(routine.devices);
}

async function openNewTask() {
  await userEvent.click(button('Add new task'));
  await expect.poll(openScreen).toBe(ModalRoute.EDIT_TASK);
}

/** Adds a task that switches lamps on. */
async function addTaskFor(devices: string[]) {
  await openNewTask();
  saveTask(lampTask(devices));
}

function removeDevice(id: string) {
  home.store.dispatch(deviceActions.removeDevice(home.store.getState().devices[id]!));
}
