import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions } from '#/devices/devicesSlice';
import { effectActions } from '#/devices/effects/effectsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { EditTaskScreen } from './EditTaskScreen';
import { TaskItem } from './TaskItem';

vi.mock('#/communication/cloud/socket/socket');

const screenAtSubmit = vi.fn();
const task: ScheduleTask = {
  name: 'lamp',
  devices: ['lamp'],
  rooms: [],
  groups: [],
  lampTask: { power: true, brightness: 20, sceneId: 0 },
};
const removeTask = vi.fn();

const openTask = () => navigate(ModalRoute.EDIT_TASK, { task, handleRemoveTask: removeTask });
const Form = () => <TaskItem task={task} onPress={openTask} handleRemoveTask={removeTask} />;
const screens = {
  Form,
  [ModalRoute.EDIT_TASK]: EditTaskScreen,
  // Placeholders for the lists of devices and scenarios.
  [ModalRoute.SELECT_DEVICES]: () => null,
  [ModalRoute.SELECT_SCENARIO]: () => null,
};

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  vi.clearAllMocks();
  home = openTestControls();
  home.addDevice('lamp', {});
  home.show(<TestScreens screens={screens} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
const openScreen = () => navigationRef.getCurrentRoute()?.name;

test('a new task can be saved once it has devices, and is passed to the form after the screen has closed', async () => {
  const handleSubmitTask = vi.fn(() => screenAtSubmit(openScreen()));
  navigate(ModalRoute.EDIT_TASK, { handleSubmitTask, alreadyTaskedDevices: ['other'], mainRoute: 'routine' });
  await expect.element(button('Save task')).toBeDisabled();
  await expect.element(button('Remove')).not.toBeInTheDocument();
  await userEvent.click(page.getByRole('button', { name: 'please select' }));
  const params = navigationRef.getCurrentRoute()!.params as Record<string, (list: unknown[]) => void>;
  expect(params).toMatchObject({
    alreadyTaskedDevices: ['other'],
    mainRoute: 'routine',
    multipleTypeOfDeviceSelectionDisabled: true,
  });
  params.handleSelectDevices!([home.store.getState().devices.lamp]);
  navigationRef.goBack();
  await userEvent.dblClick(button('Save task'));
  expect(handleSubmitTask).toHaveBeenCalledExactlyOnceWith({
    ...task,
    lampTask: { power: true, brightness: 50, sceneId: 0 },
  });
  expect(screenAtSubmit).toHaveBeenCalledExactlyOnceWith('Form');
});

test('an open task drops what another phone removes, and keeps unknown devices until others are chosen', async () => {
  home.addDevice('strip', {});
  const scene = { id: 150, label: 'Campfire', colors: ['#ff8000'], commands: '', rgb_cwww: true };
  home.store.dispatch(effectActions.setEffects([scene]));
  const handleSubmitTask = vi.fn();
  const lampTask = { power: true, brightness: 20, sceneId: 150 };
  const before = { ...task, devices: ['lamp', 'strip', 'theirs'], lampTask };
  navigate(ModalRoute.EDIT_TASK, { task: before, handleSubmitTask });
  await expect.element(page.getByText('Campfire')).toBeVisible();
  home.store.dispatch(deviceActions.removeDeviceWithoutSync({ localDeviceId: 'strip' }));
  home.store.dispatch(effectActions.setEffects([]));
  await expect.element(page.getByText('Campfire')).not.toBeInTheDocument();
  await userEvent.click(button('Save task'));
  const after = { ...task, devices: ['lamp', 'theirs'], lampTask: { ...lampTask, sceneId: 0 } };
  expect(handleSubmitTask).toHaveBeenCalledExactlyOnceWith(after);

  navigate(ModalRoute.EDIT_TASK, { task: after, handleSubmitTask });
  await userEvent.click(page.getByRole('button', { name: /^Devices/ }));
  const params = navigationRef.getCurrentRoute()!.params as Record<string, (list: unknown[]) => void>;
  params.handleSelectDevices!([home.store.getState().devices.lamp]);
  navigationRef.goBack();
  await userEvent.click(button('Save task'));
  expect(handleSubmitTask).toHaveBeenLastCalledWith({ ...after, devices: ['lamp'] });

  navigate(ModalRoute.EDIT_TASK, { task, handleSubmitTask });
  await expect.element(button('Save task')).toBeEnabled();
  home.store.dispatch(deviceActions.removeDeviceWithoutSync({ localDeviceId: 'lamp' }));
  await expect.element(button('Save task')).toBeDisabled();
});

test('a task for a purifier can be saved only with a duration or a scenario', async () => {
  home.addDevice('purifier', {}, { productId: ProductIds.AIR_PUVRA });
  const { lampTask, ...rest } = task;
  const airPuvraTask = {
    power: true,
    sceneId: 0,
    runningModeActive: false,
    duration: 1,
    powerOffOption: true,
  };
  navigate(ModalRoute.EDIT_TASK, { task: { ...rest, devices: ['purifier'], airPuvraTask } });
  await expect.element(button('Save task')).toBeEnabled();
  await userEvent.click(page.getByRole('button', { name: 'Duration' }));
  const minutes = page.getByRole('slider', { name: 'minutes' });
  await expect.element(minutes).toHaveAttribute('aria-valuetext', '01');
  (minutes.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowDown}');
  await userEvent.click(button('Save'));
  await expect.element(button('Save task')).toBeDisabled();
  await expect.element(page.getByText('Please enter a duration')).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'Scene' }));
  const { handleSelectScenario } = navigationRef.getCurrentRoute()!.params as Record<
    string,
    (id: number) => void
  >;
  navigationRef.goBack();
  handleSelectScenario!(201);
  await expect.element(button('Save task')).toBeEnabled();
});

test('a task shows the current names of its devices', async () => {
  home.store.dispatch(deviceActions.updateDeviceWithoutSync({ localDeviceId: 'lamp', name: 'Reading lamp' }));
  await expect.element(page.getByText('Reading lamp', { exact: true })).toBeVisible();
});

test('a task opens with its saved values, and is removed only after a confirmation', async () => {
  await userEvent.click(page.getByRole('button', { name: 'Brightness: 20%' }));
  await expect.element(page.getByRole('slider')).toHaveTextContent('20%');
  await userEvent.click(button('Remove'));
  await userEvent.click(button('No'));
  expect([removeTask.mock.calls.length, openScreen()]).toEqual([0, ModalRoute.EDIT_TASK]);
  await userEvent.click(button('Remove'));
  await userEvent.click(button('Yes'));
  expect([removeTask.mock.calls.length, openScreen()]).toEqual([1, 'Form']);
});
