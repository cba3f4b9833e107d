import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { lampTask, wakeup } from '#/control/testing/schedules';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import {
  button,
  chooseOnOpenScreen,
  EmptyScreen,
  openScreen,
  openScreenParams,
  showScreens,
} from '#/effects/testing/showScreens';
import { takeRoutineCommands } from '../testing/takeRoutineCommands';
import { AddNewRoutineScreen } from './AddNewRoutineScreen';

/** The ids of routines that this phone can't read, but keeps for other phones. */
const { reservedIds } = vi.hoisted(() => ({ reservedIds: [] as string[] }));
vi.mock('#/communication/cloud/document/settingsRecords', async (load) => ({
  ...(await load<object>()),
  idsKeptAside: () => reservedIds,
}));

const screens = {
  [Route.ROUTINES]: EmptyScreen,
  [ModalRoute.ADD_ROUTINE]: AddNewRoutineScreen,
  [ModalRoute.EDIT_TASK]: EmptyScreen,
};

const MONDAY = 1;
const SATURDAY = 6;

const name = page.getByLabelText('Name');
const save = button('Save routine');

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  reservedIds.length = 0;
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.addDevice('other lamp', {}, { onboardingComplete: true });
  await showScreens(home, screens);
});

describe('a new routine', () => {
  beforeEach(() => {
    // The form starts with the current time.
    vi.setSystemTime(new Date(2026, 5, 1, 7, 15));
    navigate(ModalRoute.ADD_ROUTINE);
  });
  afterEach(() => {
    vi.useRealTimers();
  });

  it('can be saved once it has a name, a day and a task', async () => {
    await userEvent.fill(name, 'Wakeup');
    await userEvent.click(button('Monday'));
    await expect.element(save).toBeDisabled();

    await addTask(['lamp']);
    await expect.element(save).toBeEnabled();
  });

  it('is stored under the first free id, with a unique name', async () => {
    home.store.dispatch(routineActions.addRoutine(wakeup([], { id: 201, name: 'Wakeup' })));
    reservedIds.push('202');

    await fillIn({ name: ' Wakeup ', day: 'Monday', devices: ['lamp'] });
    await userEvent.dblClick(save);

    await expect.poll(openScreen).toBe(Route.ROUTINES);
    expect(Object.keys(stored())).toEqual(['201', '203']);
    expect(stored()[203]).toMatchObject({
      name: 'Wakeup 2',
      isEnabled: true,
      dayOfWeek: [MONDAY],
      hour: 7,
      minute: 15,
    });
  });

  it('is sent to its devices', async () => {
    await fillIn({ name: 'Wakeup', day: 'Monday', devices: ['lamp'] });
    await userEvent.click(save);

    await expect.poll(openScreen).toBe(Route.ROUTINES);
    expect(takeRoutineCommands(home)).toContain('lamp put');
  });

  it('is refused with an alert if there is no free id', async () => {
    const allIds = Array.from({ length: 99 }, (_, index) => String(201 + index));
    reservedIds.push(...allIds);

    await fillIn({ name: 'One more', day: 'Monday', devices: ['lamp'] });
    await userEvent.click(save);

    await expect.element(page.getByRole('alertdialog', { name: 'No more fit' })).toBeVisible();
    await userEvent.click(button('OK'));
  });

  it('cannot be at the same time as another routine of its device, even a disabled one', async () => {
    const other = wakeup([], { hour: 7, minute: 15, tasks: [lampTask(['other lamp']), lampTask(['lamp'])] });
    home.store.dispatch(routineActions.addRoutine({ ...other, isEnabled: false }));

    await fillIn({ name: 'Late', day: 'Monday', devices: ['lamp'] });
    await userEvent.click(save);
    await expect.element(page.getByText(/^Only 1 routine task/)).toBeVisible();
    await userEvent.click(button('OK'));
    expect(openScreen()).toBe(ModalRoute.ADD_ROUTINE);
    expect(Object.keys(stored())).toEqual([String(other.id)]);

    // The other routine only runs on weekdays.
    await userEvent.click(button('Monday'));
    await userEvent.click(button('Saturday'));
    await userEvent.click(save);
    await expect.poll(() => stored()[202]?.dayOfWeek).toEqual([SATURDAY]);
  });
});

describe('the devices of a new routine', () => {
  beforeEach(() => navigate(ModalRoute.ADD_ROUTINE));

  it('are no longer available for its other tasks', async () => {
    await expect.element(page.getByText('Available devices: 2')).toBeVisible();

    await addTask(['lamp']);

    await expect.element(page.getByText('Available devices: 1')).toBeVisible();
  });

  it('are still available if a task contains them but doesn’t control them', async () => {
    home.addDevice('purifier', {}, { onboardingComplete: true, productId: ProductIds.AIR_PUVRA });

    await addTask(['lamp', 'purifier']);

    await expect.element(page.getByText('Available devices: 2')).toBeVisible();
    await userEvent.click(button('Add new task'));
    await expect.poll(openScreen).toBe(ModalRoute.EDIT_TASK);
    expect(openScreenParams()).toMatchObject({ alreadyTaskedDevices: ['lamp'] });
  });

  it('are dropped if another phone removes them, even while their task is being edited', async () => {
    await fillIn({ name: 'Wakeup', day: 'Monday', devices: ['lamp', 'other lamp'] });

    removeDevice('lamp');
    await userEvent.click(button(/^other lamp/));
    removeDevice('other lamp');
    chooseOnOpenScreen('handleSubmitTask', lampTask(['other lamp']));

    await expect.element(page.getByText('Available devices: 0')).toBeVisible();
    await expect.element(save).toBeDisabled();
  });
});

function stored() {
  return home.store.getState().routines;
}

async function fillIn(routine: { name: string; day: string; devices: string[] }) {
  await userEvent.fill(name, routine.name);
  await userEvent.click(button(routine.day));
  await addTask(routine.devices);
}

/** Adds a task that switches on some lamps. */
async function addTask(devices: string[]) {
  await userEvent.click(button('Add new task'));
  await expect.poll(openScreen).toBe(ModalRoute.EDIT_TASK);
  chooseOnOpenScreen('handleSubmitTask', lampTask(devices));
}

function removeDevice(id: string) {
  home.store.dispatch(deviceActions.removeDevice(home.store.getState().devices[id]!));
}
