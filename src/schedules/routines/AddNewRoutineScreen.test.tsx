import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { readSettingsPart } from '#/communication/cloud/document/settingsRecords';
import { applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { saveTask } from '#/control/testing/choose';
import { openTestControls } from '#/control/testing/openTestControls';
import { createWakeupRoutine, lampTask } from '#/control/testing/schedules';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { getAccountToken } from '#/core/account/accountSlice';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { useDialogs } from '#/platform/dialogs';
import { button } from '#/ui/testing/button';
import { AddNewRoutineScreen } from './AddNewRoutineScreen';

/*
 * A routine runs tasks at a time on some days. A task says what some devices do, and each device can have one task. The
 * first routine has the id 201, and the last possible one 299. In these tests, it is Monday, 7:15, which is also the time
 * of a new routine.
 */

const nameField = page.getByLabelText('Name');
const saveButton = button('Save routine');

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  home = openTestControls();
  home.addDevice('lamp', {});
  home.addDevice('other lamp', {});
  await showScreens(home, {
    [Route.ROUTINES]: null,
    [ModalRoute.ADD_ROUTINE]: <AddNewRoutineScreen />,
    [ModalRoute.EDIT_TASK]: null,
  });
  const mondayAt7_15 = new Date(2026, 5, 1, 7, 15);
  vi.setSystemTime(mondayAt7_15);
  navigate(ModalRoute.ADD_ROUTINE);
});
afterEach(() => {
  vi.useRealTimers();
  useDialogs.setState({ dialogs: [] });
});

describe('a new routine', () => {
  it.each([
    ['name', () => userEvent.fill(nameField, '')],
    ['day', () => userEvent.click(button('Monday'))],
    // The button is covered until the user swipes the task aside.
    ['task', () => (button(/^Remove/).element() as HTMLElement).click()],
  ])('can’t be saved without a %s', async (_, remove) => {
    await fillIn({ name: 'Wakeup', day: 'Monday' });
    await expect.element(saveButton).toBeEnabled();

    await remove();

    await expect.element(saveButton).toBeDisabled();
  });

  it('is stored on the phone and its lamps', async () => {
    await fillIn({ name: 'Wakeup', day: 'Monday' });
    await save();

    expect(getRoutines()).toMatchObject([
      { name: 'Wakeup', isEnabled: true, dayOfWeek: [1], hour: 7, minute: 15 },
    ]);
    const storeOnLamp = { to: 'lamp', action: 'put', id: '201' };
    expect(home.takeSent()).toContainEqual(expect.objectContaining(storeOnLamp));
  });

  it('is stored only once by a double tap', async () => {
    await fillIn({ name: 'Wakeup', day: 'Monday' });
    await userEvent.dblClick(saveButton);
    await expect.poll(getOpenScreen).toBe(Route.ROUTINES);

    expect(getRoutines()).toMatchObject([{ id: 201 }]);
  });

  it('gets a number after its name if another routine has the same name', async () => {
    home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['lamp'], { name: 'Wakeup' })));

    await fillIn({ name: ' Wakeup ', day: 'Monday' }); // the outer spaces don't count
    await save();

    expect(getRoutines()).toMatchObject([{ name: 'Wakeup' }, { name: 'Wakeup 2' }]);
  });
});

// Another phone with a newer version of the app may have saved routines that this one can't read. It hides them, but their
// ids are taken.
describe('next to routines of a newer app, a new routine', () => {
  const createUnreadable = (id: number) => ({ id, tasks: 'in a new format' });

  it('gets the first free id', async () => {
    receiveRoutines([createWakeupRoutine(['lamp'], { id: 201 }), createUnreadable(202)]);

    await fillIn({ name: 'Late', day: 'Monday' });
    await save();

    expect(getRoutines()).toMatchObject([{ id: 201 }, { id: 203 }]);
  });

  it('is refused with an alert if there is no free id', async () => {
    const allIds = Array.from({ length: 99 }, (_, index) => 201 + index);
    receiveRoutines(allIds.map(createUnreadable));

    await fillIn({ name: 'One more', day: 'Monday' });
    await userEvent.click(saveButton);

    await expect.element(page.getByRole('alertdialog', { name: 'No more fit' })).toBeVisible();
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
    home.store.dispatch(routineActions.addRoutine(onWeekdays));
  });

  it('can’t run on a Monday', async () => {
    await fillIn({ name: 'Late', day: 'Monday' });
    await userEvent.click(saveButton);

    await expect.element(page.getByText(/^Only 1 routine task/)).toBeVisible();
    expect(getOpenScreen()).toBe(ModalRoute.ADD_ROUTINE);
    expect(getRoutines()).toMatchObject([{ id: 201 }]);
  });

  it('can run on a Saturday', async () => {
    await fillIn({ name: 'Late', day: 'Saturday' });
    await save();

    expect(getRoutines()).toMatchObject([{ id: 201 }, { id: 202 }]);
  });
});

it('the next task can have an air purifier that was selected for a lamp task, but not the lamp', async () => {
  home.addDevice('purifier', {}, { productId: ProductIds.AIR_PUVRA });
  await expect.element(page.getByText('Available devices: 3')).toBeVisible();

  await addTask(lampTask(['lamp', 'purifier']));

  await expect.element(page.getByText('Available devices: 2')).toBeVisible(); // the other lamp and the purifier
  await openNewTask();
  expect(navigationRef.getCurrentRoute()?.params).toMatchObject({ alreadyTaskedDevices: ['lamp'] });
});

describe('if another phone removes the only lamp of a task, the form drops the task', () => {
  beforeEach(async () => {
    await fillIn({ name: 'Wakeup', day: 'Monday' });
    await expect.element(saveButton).toBeEnabled();
  });

  it('at once', async () => {
    home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'lamp' }));

    await expect.element(button(/^lamp/)).not.toBeInTheDocument();
    await expect.element(saveButton).toBeDisabled();
  });

  it('even while the user is editing the task', async () => {
    await userEvent.click(button(/^lamp/));
    await expect.poll(getOpenScreen).toBe(ModalRoute.EDIT_TASK);

    home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'lamp' }));
    saveTask(lampTask(['lamp']));

    await expect.element(page.getByText('Available devices: 1')).toBeVisible(); // the other lamp
    await expect.element(saveButton).toBeDisabled();
  });
});

function getRoutines() {
  return Object.values(home.store.getState().routines);
}

/** Receives the list of routines that another phone has saved. The app forgets this list when the test has finished. */
function receiveRoutines(saved: object[]) {
  const receive = (routines: object[]) =>
    applyReceivedSettings(readSettingsPart(getAccountToken(home.store.getState()), { routines }));
  receive(saved);
  onTestFinished(() => receive([]));
}

/** Fills in the form. The routine will switch the lamp on. */
async function fillIn({ name, day }: { name: string; day: string }) {
  await userEvent.fill(nameField, name);
  await userEvent.click(button(day));
  await addTask(lampTask(['lamp']));
}

async function openNewTask() {
  await userEvent.click(button('Add new task'));
  await expect.poll(getOpenScreen).toBe(ModalRoute.EDIT_TASK);
}

async function addTask(task: ScheduleTask) {
  await openNewTask();
  saveTask(task);
}

async function save() {
  await userEvent.click(saveButton);
  await expect.poll(getOpenScreen).toBe(Route.ROUTINES);
}
