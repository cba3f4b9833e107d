import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { createWakeupRoutine, lampTask } from '#/control/testing/schedules';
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
  [ModalRoute.EDIT_TASK]: EmptyScreen, // `saveTask` replaces what the user does there
};

const dimLamp = lampTask(['lamp'], 50); // sets the brightness to 50 %
/** A routine with only this task. */
const wakeupRoutine = { ...createWakeupRoutine(['lamp']), tasks: [dimLamp] };

const nameField = page.getByLabelText('Name');
const save = button('Save routine');
const untilClosed = () => expect.poll(openScreen).toBe(Route.ROUTINES);

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.addDevice('other lamp', {}, { onboardingComplete: true });
  await showScreens(home, screens);
});

it('a new name isn’t sent to devices, because they store no names', async () => {
  openForm();
  await userEvent.fill(nameField, 'Early');
  await userEvent.click(save);
  await untilClosed();

  expect(storedRoutine()?.name).toBe('Early');
  expect(takeRoutineChanges(home)).toEqual([]);
});

describe('a routine that gets a new task while one of its two lamps is out of reach', () => {
  beforeEach(async () => {
    home.connect('lamp', { status: 'unreachable' }); // changes the status of its connection
    openForm();
    await userEvent.click(button('Add new task'));
    saveTask(lampTask(['other lamp']));
    await userEvent.click(save);
    await untilClosed();
  });

  it('is stored on the other lamp, in place of any old version', () => {
    expect(storedRoutine()?.tasks).toHaveLength(2);
    const isChange = (message: string) => /^(deleted|stored)/.test(message); // the app also fetches what the lamp stores
    expect(takeRoutineChanges(home).filter(isChange)).toEqual([
      'deleted from other lamp',
      'stored on other lamp',
    ]);
  });

  it('is noted for the lamp out of reach, which gets it later', () => {
    expect(home.store.getState().devices.lamp?.routinesRequireUpdate).toEqual([wakeupRoutine.id]);
  });
});

it('changes from another phone aren’t lost while the user edits the same routine', async () => {
  openForm();
  await userEvent.fill(nameField, 'Early');
  const buttonOfTask = button(/Brightness: 50%/);
  await userEvent.click(buttonOfTask);

  // The other phone adds a task, and changes the hour.
  const taskOfOtherPhone = lampTask(['other lamp']);
  storeRoutine({ ...wakeupRoutine, tasks: [dimLamp, taskOfOtherPhone], hour: 7 });
  await untilFormHasTasksForBothLamps();

  // The user changes the old task, and saves the routine.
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

describe('when the user removes a routine,', () => {
  it('the routine is deleted from the phone and from its devices', async () => {
    openForm();
    await removeRoutine();

    expect(storedRoutine()).toBeUndefined();
    expect(takeRoutineChanges(home)).toContain('deleted from lamp');
  });

  // The form shows the progress for a second for each device, but for two seconds at most.
  it('its form closes after a moment, even if the routine has 60 devices', async () => {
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

function storeRoutine(routine: Routine) {
  home.store.dispatch(routineActions.addRoutine(routine));
}

function storedRoutine() {
  return home.store.getState().routines[wakeupRoutine.id];
}

/** Opens the form. Without a number of devices, it closes at once after saving. */
function openForm({ deviceCount = 0 } = {}) {
  storeRoutine(wakeupRoutine);
  navigate(ModalRoute.EDIT_ROUTINES, { routineId: wakeupRoutine.id, deviceCount });
}
