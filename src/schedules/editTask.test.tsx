import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { effectActions } from '#/devices/effects/effectsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import {
  button,
  chooseOnOpenScreen,
  EmptyScreen,
  openScreen,
  openScreenParams,
  showScreens,
} from '#/effects/testing/showScreens';
import { EditTaskScreen } from './EditTaskScreen';
import { TaskItem } from './TaskItem';

const lampTask = { power: true, brightness: 20, sceneId: 0 };
const task: ScheduleTask = { name: 'lamp', devices: ['lamp'], rooms: [], groups: [], lampTask };

const screens = {
  Form: () => <TaskItem task={task} onPress={openTask} handleRemoveTask={handleRemoveTask} />,
  [ModalRoute.EDIT_TASK]: EditTaskScreen,
  [ModalRoute.SELECT_DEVICES]: EmptyScreen,
  [ModalRoute.SELECT_SCENARIO]: EmptyScreen,
};

let home: ReturnType<typeof openTestControls>;
const handleSubmitTask = vi.fn<(task: ScheduleTask) => void>();
const handleRemoveTask = vi.fn();

beforeEach(async () => {
  vi.resetAllMocks();
  home = openTestControls();
  home.addDevice('lamp', {});
  await showScreens(home, screens);
});

describe('a new task', () => {
  beforeEach(() =>
    navigate(ModalRoute.EDIT_TASK, {
      handleSubmitTask,
      alreadyTaskedDevices: ['lamp of another task'],
      mainRoute: 'routine',
    }),
  );

  it('cannot be saved without devices, and has no button to remove it', async () => {
    await expect.element(button('Save task')).toBeDisabled();
    await expect.element(button('Remove')).not.toBeInTheDocument();
  });

  it('can only have devices of one type that no other task has', async () => {
    await expect.element(page.getByText('please select')).toBeVisible();
    await userEvent.click(page.getByRole('button', { name: /^Devices/ }));

    expect(openScreenParams()).toMatchObject({
      alreadyTaskedDevices: ['lamp of another task'],
      mainRoute: 'routine',
      multipleTypeOfDeviceSelectionDisabled: true,
    });
  });

  it('is passed to the form only once, after its screen has closed', async () => {
    let screenAtSubmit: string | undefined;
    handleSubmitTask.mockImplementation(() => {
      screenAtSubmit = openScreen();
    });
    await chooseLamp();

    await userEvent.dblClick(button('Save task'));

    expect(handleSubmitTask).toHaveBeenCalledExactlyOnceWith({
      ...task,
      lampTask: { power: true, brightness: 50, sceneId: 0 },
    });
    expect(screenAtSubmit).toBe('Form');
  });
});

describe('while a task is open', () => {
  it('a device that another phone removes is dropped', async () => {
    home.addDevice('strip', {});
    navigate(ModalRoute.EDIT_TASK, { task: { ...task, devices: ['lamp', 'strip'] }, handleSubmitTask });
    await expect.element(button('Save task')).toBeEnabled();

    home.store.dispatch(deviceActions.removeDeviceWithoutSync({ localDeviceId: 'strip' }));
    await userEvent.click(button('Save task'));

    expect(handleSubmitTask).toHaveBeenCalledExactlyOnceWith(task);
  });

  it('it can no longer be saved if another phone removes its only device', async () => {
    navigate(ModalRoute.EDIT_TASK, { task, handleSubmitTask });
    await expect.element(button('Save task')).toBeEnabled();

    home.store.dispatch(deviceActions.removeDeviceWithoutSync({ localDeviceId: 'lamp' }));

    await expect.element(button('Save task')).toBeDisabled();
  });

  it('a scene that another phone removes is dropped', async () => {
    const campfire = { id: 150, label: 'Campfire', colors: ['#ff8000'], commands: '', rgb_cwww: true };
    home.store.dispatch(effectActions.setEffects([campfire]));
    const withScene = { ...task, lampTask: { ...lampTask, sceneId: campfire.id } };
    navigate(ModalRoute.EDIT_TASK, { task: withScene, handleSubmitTask });
    await expect.element(page.getByText('Campfire')).toBeVisible();

    home.store.dispatch(effectActions.setEffects([]));
    await expect.element(page.getByText('Campfire')).not.toBeInTheDocument();
    await userEvent.click(button('Save task'));

    expect(handleSubmitTask).toHaveBeenCalledExactlyOnceWith(task);
  });
});

describe('a device that this phone doesn’t know', () => {
  const taskWithUnknownDevice = { ...task, devices: ['lamp', 'unknown'] };

  it('stays in the task', async () => {
    navigate(ModalRoute.EDIT_TASK, { task: taskWithUnknownDevice, handleSubmitTask });

    await userEvent.click(button('Save task'));

    expect(handleSubmitTask).toHaveBeenCalledExactlyOnceWith(taskWithUnknownDevice);
  });

  it('is dropped if the user chooses devices again', async () => {
    navigate(ModalRoute.EDIT_TASK, { task: taskWithUnknownDevice, handleSubmitTask });
    await chooseLamp();

    await userEvent.click(button('Save task'));

    expect(handleSubmitTask).toHaveBeenCalledExactlyOnceWith(task);
  });
});

it('saves a task for an air purifier only with a duration or a scenario', async () => {
  home.addDevice('purifier', {}, { productId: ProductIds.AIR_PUVRA });
  const forOneMinute = {
    power: true,
    sceneId: 0,
    runningModeActive: false,
    duration: 1,
    powerOffOption: true,
  };
  const { lampTask: _, ...rest } = task;
  navigate(ModalRoute.EDIT_TASK, {
    task: { ...rest, devices: ['purifier'], airPuvraTask: forOneMinute },
  });
  await expect.element(button('Save task')).toBeEnabled();

  await setDurationToZero();
  await expect.element(button('Save task')).toBeDisabled();
  await expect.element(page.getByText('Please enter a duration')).toBeVisible();

  const SMOKING_SCENARIO = 201;
  await userEvent.click(page.getByRole('button', { name: 'Scene' }));
  chooseOnOpenScreen('handleSelectScenario', SMOKING_SCENARIO);
  await expect.element(button('Save task')).toBeEnabled();
});

describe('a task in its form', () => {
  it('shows the current names of its devices', async () => {
    const newName = { localDeviceId: 'lamp', name: 'Reading lamp' };
    home.store.dispatch(deviceActions.updateDeviceWithoutSync(newName));

    await expect.element(page.getByText('Reading lamp', { exact: true })).toBeVisible();
  });

  it('opens with its saved values', async () => {
    await openFromForm();

    await expect.element(page.getByRole('slider')).toHaveTextContent('20%');
  });

  it('is removed only after a confirmation', async () => {
    await openFromForm();

    await userEvent.click(button('Remove'));
    await userEvent.click(button('No'));
    expect(handleRemoveTask).not.toHaveBeenCalled();
    expect(openScreen()).toBe(ModalRoute.EDIT_TASK);

    await userEvent.click(button('Remove'));
    await userEvent.click(button('Yes'));
    expect(handleRemoveTask).toHaveBeenCalledOnce();
    expect(openScreen()).toBe('Form');
  });
});

function openTask() {
  navigate(ModalRoute.EDIT_TASK, { task, handleRemoveTask });
}

async function openFromForm() {
  await userEvent.click(page.getByRole('button', { name: 'Brightness: 20%' }));
}

async function chooseLamp() {
  await userEvent.click(page.getByRole('button', { name: /^Devices/ }));
  chooseOnOpenScreen('handleSelectDevices', [home.store.getState().devices.lamp]);
}

/** Turns the duration from one minute down to zero. */
async function setDurationToZero() {
  await userEvent.click(page.getByRole('button', { name: 'Duration' }));
  const minutes = page.getByRole('slider', { name: 'minutes' });
  await expect.element(minutes).toHaveAttribute('aria-valuetext', '01');
  (minutes.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowDown}');
  await userEvent.click(button('Save'));
}
