import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { lampTask, wakeup } from '#/control/testing/schedules';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { saveTask } from '#/effects/testing/choose';
import { button, EmptyScreen, openScreen, showScreens } from '#/effects/testing/showScreens';
import { takeRoutineChanges } from '../testing/takeRoutineChanges';
import { EditRoutinesScreen } from './EditRoutinesScreen';

const screens = {
  [Route.ROUTINES]: EmptyScreen,
  [ModalRoute.EDIT_ROUTINES]: EditRoutinesScreen,
  [ModalRoute.EDIT_TASK]: EmptyScreen,
};

const dimLamp = lampTask(['lamp'], 50);
/** A routine with one task. */
const wakeupRoutine = wakeup([], { tasks: [dimLamp] });

const name = page.getByLabelText('Name');
const save = button('Save routine');
const untilClosed = () => expect.poll(openScreen).toBe(Route.ROUTINES);

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.addDevice('other lamp', {}, { onboardingComplete: true });
  await showScreens(home, screens);
});

it('a new name isn’t sent to devices, which don’t store it', async () => {
  openForm();
  await userEvent.fill(name, 'Early');
  await userEvent.click(save);
  await untilClosed();

  expect(storedRoutine()?.name).toBe('Early');
  expect(takeRoutineChanges(home)).toEqual([]);
});

describe('a routine with a new task', () => {
  beforeEach(async () => {
    home.connect('lamp', { status: 'unreachable' });
    openForm();
    await userEvent.click(button('Add new task'));
    saveTask(lampTask(['other lamp']));
    await userEvent.click(save);
    await untilClosed();
  });

  it('is stored on the lamps within reach, after any old version was deleted there', () => {
    expect(storedRoutine()?.tasks).toHaveLength(2);
    // Later commands change nothing.
    const [first, second] = takeRoutineChanges(home);
    expect([first, second]).toEqual(['deleted from other lamp', 'stored on other lamp']);
  });

  it('is noted for lamps out of reach, which get it later', () => {
    expect(home.store.getState().devices.lamp?.routinesRequireUpdate).toEqual([wakeupRoutine.id]);
  });
});

it('a task and a time from another phone survive if this user is editing another task', async () => {
  openForm();
  await userEvent.fill(name, 'Early');
  const taskOfThisUser = button(/Brightness: 50%/);
  await userEvent.click(taskOfThisUser);

  const taskOfOtherPhone = lampTask(['other lamp']);
  store({ ...wakeupRoutine, tasks: [dimLamp, taskOfOtherPhone], hour: 7 });
  await untilFormHasTasksForBothLamps();

  const brighten = lampTask(['lamp'], 80);
  saveTask(brighten);
  await userEvent.click(save);

  await expect.poll(storedRoutine).toEqual({
    ...wakeupRoutine,
    name: 'Early',
    tasks: [brighten, taskOfOtherPhone],
    hour: 7,
  });
});

describe('when the user removes a routine', () => {
  it('it is deleted from the phone and from its devices', async () => {
    openForm();
    await removeRoutine();

    expect(storedRoutine()).toBeUndefined();
    expect(takeRoutineChanges(home)).toContain('deleted from lamp');
  });

  it('its form waits a moment for the devices, but not a minute for 60 of them', async () => {
    openForm({ deviceCount: 60 });
    await removeRoutine();

    expect(openScreen()).toBe(ModalRoute.EDIT_ROUTINES);
    await untilClosed();
  });

  async function removeRoutine() {
    await userEvent.click(button('Remove'));
    await userEvent.click(button('Yes'));
  }
});

/** The form counts the lamps without a task as "available". */
async function untilFormHasTasksForBothLamps() {
  await expect.element(page.getByText('Available devices: 0')).toBeInTheDocument();
}

function store(routine: Routine) {
  home.store.dispatch(routineActions.addRoutine(routine));
}

function storedRoutine() {
  return home.store.getState().routines[wakeupRoutine.id];
}

/** Opens the form. By default, it closes at once after saving, and doesn't wait for devices. */
function openForm({ deviceCount = 0 } = {}) {
  store(wakeupRoutine);
  navigate(ModalRoute.EDIT_ROUTINES, { routineId: wakeupRoutine.id, deviceCount });
}
