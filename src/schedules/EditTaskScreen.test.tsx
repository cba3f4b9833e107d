import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chooseDevices, chooseScenario } from '#/control/testing/choose';
import { openTestControls } from '#/control/testing/openTestControls';
import { lampTask, purifierTask } from '#/control/testing/schedules';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { effectActions } from '#/devices/effects/effectsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { button } from '#/ui/testing/button';
import { pressKey } from '#/ui/testing/pressKey';
import { EditTaskScreen } from './EditTaskScreen';
import { TaskItem } from './TaskItem';

/*
 * A task says what some devices do in a routine or timer. The form of the routine lists its tasks. Each task is edited
 * on a screen of its own, which passes the result back to the form.
 */

/** A task that dims the lamp to 20 %. */
const task: ScheduleTask = { ...lampTask(['lamp'], 20), name: 'lamp' };

/** The form receives a saved task. */
const handleSubmitTask = vi.fn<(task: ScheduleTask) => void>();
/** The form removes the task. */
const handleRemoveTask = vi.fn();

/** The form of a routine that has only this task. */
const Form = () => (
  <TaskItem
    task={task}
    onPress={() => navigate(ModalRoute.EDIT_TASK, { task, handleRemoveTask })}
    handleRemoveTask={handleRemoveTask}
  />
);

let home: ReturnType<typeof openTestControls>;
const save = button('Save task');

beforeEach(async () => {
  vi.resetAllMocks();
  home = openTestControls();
  home.addDevice('lamp', {});
  await showScreens(home, {
    Form: <Form />,
    [ModalRoute.EDIT_TASK]: <EditTaskScreen />,
    [ModalRoute.SELECT_DEVICES]: null,
    [ModalRoute.SELECT_SCENARIO]: null,
  });
});

describe('a new task', () => {
  beforeEach(() =>
    navigate(ModalRoute.EDIT_TASK, {
      handleSubmitTask,
      alreadyTaskedDevices: ['lamp of another task'],
      mainRoute: 'routine',
    }),
  );

  it('can’t be removed, and can’t be saved without devices', async () => {
    await expect.element(page.getByText('please select')).toBeVisible();
    await expect.element(save).toBeDisabled();
    await expect.element(button('Remove')).not.toBeInTheDocument();
  });

  // The list is in a higher layer. Its own tests prove that it follows these rules.
  it('limits the list of devices to those that it can have', async () => {
    await openListOfDevices();
    expect(navigationRef.getCurrentRoute()?.params).toMatchObject({
      multipleTypeOfDeviceSelectionDisabled: true, // no lamps together with purifiers
      alreadyTaskedDevices: ['lamp of another task'], // no devices that already have a task
      mainRoute: 'routine', // no devices that can't store another routine
    });
  });

  it('dims lamps to half their brightness, unless the user changes that', async () => {
    await chooseLamp();
    await userEvent.click(save);
    expect(handleSubmitTask).toHaveBeenCalledExactlyOnceWith({
      ...task,
      lampTask: { power: true, brightness: 50, sceneId: 0 },
    });
  });

  it('is passed to the form only once after a double tap, when its own screen has closed', async () => {
    const screensAtSubmit: unknown[] = [];
    handleSubmitTask.mockImplementation(() => void screensAtSubmit.push(getOpenScreen()));
    await chooseLamp();

    await userEvent.dblClick(save);

    expect(screensAtSubmit).toEqual(['Form']);
  });

  it('isn’t saved by a late tap, when another screen is already in front', async () => {
    await chooseLamp();
    const saveButton = save.element() as HTMLElement;
    await openListOfDevices();

    saveButton.click();

    expect(handleSubmitTask).not.toHaveBeenCalled();
    expect(getOpenScreen()).toBe(ModalRoute.SELECT_DEVICES);
  });
});

describe('if another phone removes something while a task is open,', () => {
  it('the task loses the device that was removed', async () => {
    home.addDevice('strip', {});
    navigate(ModalRoute.EDIT_TASK, { task: { ...task, devices: ['lamp', 'strip'] }, handleSubmitTask });
    await expect.element(save).toBeEnabled();

    home.store.dispatch(deviceActions.removeDeviceWithoutSync({ localDeviceId: 'strip' }));
    await userEvent.click(save);

    expect(handleSubmitTask).toHaveBeenCalledExactlyOnceWith({ ...task, devices: ['lamp'] });
  });

  it('the task can’t be saved if it has no device left', async () => {
    navigate(ModalRoute.EDIT_TASK, { task, handleSubmitTask });
    await expect.element(save).toBeEnabled();

    home.store.dispatch(deviceActions.removeDeviceWithoutSync({ localDeviceId: 'lamp' }));
    await expect.element(save).toBeDisabled();
  });

  it('the task loses the scene that was removed', async () => {
    const campfire = { id: 150, label: 'Campfire', colors: ['#ff8000'], commands: '', rgb_cwww: true };
    home.store.dispatch(effectActions.setEffects([campfire]));
    const withCampfire = { ...task, lampTask: { ...task.lampTask!, sceneId: campfire.id } };
    navigate(ModalRoute.EDIT_TASK, { task: withCampfire, handleSubmitTask });
    await expect.element(page.getByText('Campfire')).toBeVisible();

    home.store.dispatch(effectActions.setEffects([]));
    await expect.element(page.getByText('Campfire')).not.toBeInTheDocument();
    await userEvent.click(save);

    expect(handleSubmitTask).toHaveBeenCalledExactlyOnceWith(task);
  });
});

describe('a device that this phone doesn’t know', () => {
  const withUnknownDevice = { ...task, devices: ['lamp', 'unknown'] };
  beforeEach(() => navigate(ModalRoute.EDIT_TASK, { task: withUnknownDevice, handleSubmitTask }));

  it('stays in the task', async () => {
    await userEvent.click(save);
    expect(handleSubmitTask).toHaveBeenCalledExactlyOnceWith(withUnknownDevice);
  });

  it('is removed if the user chooses the task’s devices again', async () => {
    await chooseLamp();
    await userEvent.click(save);
    expect(handleSubmitTask).toHaveBeenCalledExactlyOnceWith({ ...task, devices: ['lamp'] });
  });
});

describe('a task that runs an air purifier for zero minutes', () => {
  beforeEach(async () => {
    home.addDevice('purifier', {}, { productId: ProductIds.AIR_PUVRA });
    navigate(ModalRoute.EDIT_TASK, { task: purifierTask(['purifier'], { duration: 1 }) });
    await expect.element(save).toBeEnabled();

    await userEvent.click(page.getByRole('button', { name: 'Duration' }));
    const minutes = page.getByRole('slider', { name: 'minutes' });
    await expect.element(minutes).toHaveAttribute('aria-valuetext', '01');
    await pressKey(minutes, '{ArrowDown}');
    await expect.element(minutes).toHaveAttribute('aria-valuetext', '00');
    await userEvent.click(button('Save'));
  });

  it('can’t be saved', async () => {
    await expect.element(page.getByText('Please enter a duration')).toBeVisible();
    await expect.element(save).toBeDisabled();
  });

  it('can be saved once it has a scene, because scenes have their own duration', async () => {
    await expect.element(save).toBeDisabled();

    await userEvent.click(page.getByRole('button', { name: 'Scene' }));
    const smokingScene = 201;
    chooseScenario(smokingScene);

    await expect.element(save).toBeEnabled();
  });
});

describe('a task in the form of its routine', () => {
  it('shows the current names of its devices', async () => {
    const renamedLamp = { localDeviceId: 'lamp', name: 'Reading lamp' };
    home.store.dispatch(deviceActions.updateDeviceWithoutSync(renamedLamp));
    await expect.element(page.getByText('Reading lamp', { exact: true })).toBeVisible();
  });

  it('is removed only after a confirmation', async () => {
    await userEvent.click(page.getByRole('button', { name: 'Brightness: 20%' })); // opens the task

    await userEvent.click(button('Remove'));
    await userEvent.click(button('No'));
    expect(handleRemoveTask).not.toHaveBeenCalled();
    expect(getOpenScreen()).toBe(ModalRoute.EDIT_TASK);

    await userEvent.click(button('Remove'));
    await userEvent.click(button('Yes'));
    expect(handleRemoveTask).toHaveBeenCalledOnce();
    expect(getOpenScreen()).toBe('Form');
  });
});

async function openListOfDevices() {
  await userEvent.click(page.getByRole('button', { name: /^Devices/ }));
  expect(getOpenScreen()).toBe(ModalRoute.SELECT_DEVICES);
}

async function chooseLamp() {
  await openListOfDevices();
  chooseDevices([home.store.getState().devices.lamp!]);
}
