import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { createWakeupRoutine, lampTask } from '#/control/testing/schedules';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { saveTask as saveInTaskEditor } from '#/effects/testing/choose';
import { button, EmptyScreen, openScreen, showScreens } from '#/effects/testing/showScreens';
import { takeRoutineChanges } from '../testing/takeRoutineChanges';
import { EditRoutinesScreen } from './EditRoutinesScreen';

const routine = createWakeupRoutine(['lamp']); // sets the brightness of the lamp to 50 %

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.addDevice('new lamp', {}, { onboardingComplete: true }); // isn't in the routine yet
  home.store.dispatch(routineActions.addRoutine(routine));
  await showScreens(home, {
    [Route.ROUTINES]: EmptyScreen,
    [ModalRoute.EDIT_ROUTINES]: EditRoutinesScreen,
    [ModalRoute.EDIT_TASK]: EmptyScreen, // stands in for the task editor
  });
});

const nameField = page.getByLabelText('Name');
const saveButton = button('Save routine');

function openForm({ deviceCount = 0 } = {}) {
  navigate(ModalRoute.EDIT_ROUTINES, { routineId: routine.id, deviceCount });
}

async function untilFormCloses() {
  await expect.poll(openScreen).toBe(Route.ROUTINES);
}

it('a new name is stored on the phone, but not on lamps', async () => {
  openForm();
  await userEvent.fill(nameField, 'Early');
  await userEvent.click(saveButton);
  await untilFormCloses();

  expect(storedRoutine()?.name).toBe('Early');
  expect(takeRoutineChanges(home)).toEqual([]);
});

describe('when the user adds a new lamp while the old one is out of reach,', () => {
  beforeEach(async () => {
    home.connect('lamp', { status: 'unreachable' });
    openForm();
    await userEvent.click(button('Add new task')); // opens the task editor
    saveInTaskEditor(lampTask(['new lamp']));
    await userEvent.click(saveButton);
    await untilFormCloses();
  });

  it('the routine has a task for each lamp', () => {
    expect(storedRoutine()?.tasks).toEqual([lampTask(['lamp']), lampTask(['new lamp'])]);
  });

  it('the new lamp stores the routine', () => {
    const changes = takeRoutineChanges(home).filter((change) => /^(deleted|stored)/.test(change));
    // The app always deletes a routine before it stores a new version.
    expect(changes).toEqual(['deleted from new lamp', 'stored on new lamp']);
  });

  it('the old lamp is marked for a later update', () => {
    expect(home.store.getState().devices.lamp?.routinesRequireUpdate).toEqual([routine.id]);
  });
});

describe('if another phone changes the routine while its form is open,', () => {
  it('a new name doesn’t undo the other phone’s new time', async () => {
    openForm();
    await userEvent.fill(nameField, 'Early');
    home.store.dispatch(routineActions.addRoutine({ ...routine, hour: 7 }));
    await userEvent.click(saveButton);

    await expect.poll(storedRoutine).toEqual({ ...routine, name: 'Early', hour: 7 });
  });

  it('a changed task doesn’t undo the other phone’s new time and task', async () => {
    openForm();
    await userEvent.click(button(/Brightness: 50%/)); // opens the task editor

    const newTask = lampTask(['new lamp'], 20);
    const changedByOtherPhone = { ...routine, hour: 7, tasks: [...routine.tasks, newTask] };
    home.store.dispatch(routineActions.addRoutine(changedByOtherPhone));
    await expect.element(page.getByText(/Brightness: 20%/)).toBeInTheDocument(); // the form has it, too

    const changedTask = lampTask(['lamp'], 80);
    saveInTaskEditor(changedTask);
    await userEvent.click(saveButton);

    await expect.poll(storedRoutine).toEqual({ ...changedByOtherPhone, tasks: [changedTask, newTask] });
  });
});

describe('when the user removes a routine,', () => {
  it('the phone and the lamp delete it', async () => {
    openForm();
    await removeRoutine();

    expect(storedRoutine()).toBeUndefined();
    expect(takeRoutineChanges(home)).toContain('deleted from lamp');
  });

  // The form stays open for a second for each device, but for two seconds at most.
  it('its form stays open for less than a minute, even with 60 devices', async () => {
    openForm({ deviceCount: 60 }); // the list of routines counts them, not the form
    await removeRoutine();

    expect(openScreen()).toBe(ModalRoute.EDIT_ROUTINES);
    const HALF_A_MINUTE = 30_000;
    await expect.poll(openScreen, { timeout: HALF_A_MINUTE }).toBe(Route.ROUTINES);
  });

  async function removeRoutine() {
    await userEvent.click(button('Remove'));
    await userEvent.click(button('Yes'));
  }
});

function storedRoutine() {
  return home.store.getState().routines[routine.id];
}
