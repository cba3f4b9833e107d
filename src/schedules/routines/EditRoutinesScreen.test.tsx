import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { saveTask } from '#/control/testing/choose';
import { openTestControls } from '#/control/testing/openTestControls';
import { createWakeupRoutine, lampTask } from '#/control/testing/schedules';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { button } from '#/ui/testing/button';
import { EditRoutinesScreen } from './EditRoutinesScreen';

// Both tasks switch a lamp on, with a brightness of 50 % and 20 %.
const oldTask = lampTask(['lamp'], 50);
const newTask = lampTask(['new lamp'], 20);

/** A routine for 6:30. */
const routine = createWakeupRoutine([], { tasks: [oldTask] });

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  home = openTestControls();
  home.addDevice('lamp', {});
  home.addDevice('new lamp', {});
  home.store.dispatch(routineActions.addRoutine(routine));
  await showScreens(home, {
    [Route.ROUTINES]: null,
    [ModalRoute.EDIT_ROUTINES]: <EditRoutinesScreen />,
    [ModalRoute.EDIT_TASK]: null,
  });
});

it('a new name is stored on the phone, but not on lamps', async () => {
  openForm();
  await userEvent.fill(page.getByLabelText('Name'), 'Early');
  await save();

  expect(getStored()?.name).toBe('Early');
  expect(home.takeSent()).toEqual([]);
});

it('a new lamp stores the routine at once, and the old lamp later if it is out of reach', async () => {
  home.setConnection('lamp', { status: 'unreachable' });
  openForm();
  await userEvent.click(button('Add new task'));
  await expect.poll(getOpenScreen).toBe(ModalRoute.EDIT_TASK);
  saveTask(newTask);
  await save();

  expect(getStored()?.tasks).toEqual([oldTask, newTask]);
  const storeOnNewLamp = { to: 'new lamp', action: 'put', id: '201' };
  expect(home.takeSent()).toContainEqual(expect.objectContaining(storeOnNewLamp));
  expect(home.store.getState().devices.lamp?.routinesRequireUpdate).toEqual([201]);
});

it('a new name doesn’t undo a new time from another phone', async () => {
  openForm();
  await userEvent.fill(page.getByLabelText('Name'), 'Early');
  home.store.dispatch(routineActions.addRoutine({ ...routine, hour: 7 }));
  await save();

  expect(getStored()).toEqual({ ...routine, name: 'Early', hour: 7 });
});

it('a changed task doesn’t undo a new task and a new time from another phone', async () => {
  openForm();
  await userEvent.click(button(/Brightness: 50%/));
  await expect.poll(getOpenScreen).toBe(ModalRoute.EDIT_TASK);

  home.store.dispatch(routineActions.addRoutine({ ...routine, hour: 7, tasks: [oldTask, newTask] }));
  await expect.element(page.getByText(/Brightness: 20%/)).toBeInTheDocument();

  const changedTask = lampTask(['lamp'], 80);
  saveTask(changedTask);
  await save();

  expect(getStored()).toEqual({ ...routine, hour: 7, tasks: [changedTask, newTask] });
});

it('a routine that the user removes is deleted from the phone and the lamp', async () => {
  openForm();
  await removeRoutine();

  await expect.poll(getStored).toBeUndefined();
  expect(home.takeSent()).toContainEqual({ to: 'lamp', type: 'routine', action: 'delete', id: '201' });
});

// The form stays open for a second for each lamp, because lamps need time to delete the routine. After two seconds, the rest
// happens in the background.
it('the form closes two seconds after a removal, even if the routine has 60 lamps', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  openForm({ deviceCount: 60 });

  await removeRoutine();

  await vi.advanceTimersByTimeAsync(1999);
  expect(getOpenScreen()).toBe(ModalRoute.EDIT_ROUTINES);
  await vi.advanceTimersByTimeAsync(1);
  expect(getOpenScreen()).toBe(Route.ROUTINES);
});

function getStored() {
  return home.store.getState().routines[routine.id];
}

/** Opens the form. After saving or removing the routine, it waits for this number of devices before it closes. */
function openForm({ deviceCount } = { deviceCount: 0 }) {
  navigate(ModalRoute.EDIT_ROUTINES, { routineId: routine.id, deviceCount });
}

async function save() {
  await userEvent.click(button('Save routine'));
  await expect.poll(getOpenScreen).toBe(Route.ROUTINES);
}

async function removeRoutine() {
  await userEvent.click(button('Remove'));
  await userEvent.click(button('Yes'));
}
