import { beforeEach, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { lampTask, wakeup } from '#/control/testing/schedules';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import {
  button,
  chooseOnOpenScreen,
  EmptyScreen,
  openScreen,
  showScreens,
} from '#/effects/testing/showScreens';
import { takeRoutineCommands } from '../testing/takeRoutineCommands';
import { EditRoutinesScreen } from './EditRoutinesScreen';

const screens = {
  [Route.ROUTINES]: EmptyScreen,
  [ModalRoute.EDIT_ROUTINES]: EditRoutinesScreen,
  [ModalRoute.EDIT_TASK]: EmptyScreen,
};

const routine = wakeup(['lamp']);

const name = page.getByLabelText('Name');
const save = button('Save routine');

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.addDevice('other lamp', {}, { onboardingComplete: true });
  await showScreens(home, screens);
});

it('doesn’t send a new name to the devices', async () => {
  openRoutine(routine);

  await userEvent.fill(name, 'Early');
  await userEvent.click(save);

  await expect.poll(openScreen).toBe(Route.ROUTINES);
  expect(stored()?.name).toBe('Early');
  expect(takeRoutineCommands(home)).toEqual([]);
});

it('sends a new task to all devices, and queues it for those out of reach', async () => {
  home.connect('lamp', { status: 'unreachable' });
  openRoutine(routine);

  await userEvent.click(button('Add new task'));
  chooseOnOpenScreen('handleSubmitTask', lampTask(['other lamp']));
  await userEvent.click(save);

  await expect.poll(openScreen).toBe(Route.ROUTINES);
  expect(stored()?.tasks).toHaveLength(2);
  expect(takeRoutineCommands(home).slice(0, 2)).toEqual(['other lamp delete', 'other lamp put']);
  expect(home.store.getState().devices.lamp?.routinesRequireUpdate).toEqual([routine.id]);
});

it('keeps a task that another phone adds while a task is being edited', async () => {
  const task = lampTask(['lamp']);
  const brighterTask = lampTask(['lamp'], 80);
  const taskFromOtherPhone = lampTask(['other lamp']);
  openRoutine({ ...routine, tasks: [task] });
  await userEvent.fill(name, 'Early');
  await userEvent.click(button(/Brightness: 50%/));

  store({ ...routine, tasks: [task, taskFromOtherPhone], hour: 7 });
  await expect.element(page.getByText('Available devices: 0')).toBeInTheDocument();
  chooseOnOpenScreen('handleSubmitTask', brighterTask);
  await userEvent.click(save);

  const tasks = [brighterTask, taskFromOtherPhone];
  await expect.poll(stored).toEqual({ ...routine, name: 'Early', tasks, hour: 7 });
});

it('deletes a removed routine from its devices, and closes soon even if it has 60 of them', async () => {
  openRoutine(routine, { deviceCount: 60 });

  await userEvent.click(button('Remove'));
  await userEvent.click(button('Yes'));

  expect(stored()).toBeUndefined();
  expect(takeRoutineCommands(home)).toContain('lamp delete');
  expect(openScreen()).toBe(ModalRoute.EDIT_ROUTINES);
  await expect.poll(openScreen).toBe(Route.ROUTINES);
});

function store(changed: Routine) {
  home.store.dispatch(routineActions.addRoutine(changed));
}

function stored() {
  return home.store.getState().routines[routine.id];
}

function openRoutine(opened: Routine, { deviceCount = 0 } = {}) {
  store(opened);
  navigate(ModalRoute.EDIT_ROUTINES, { routineId: opened.id, deviceCount });
}
