import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { lampTask, wakeup } from '#/control/testing/schedules';
import { TestScreens } from '#/control/testing/TestScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { ProductIds } from '#/core/productIds';
import { deviceActions, getDeviceById } from '#/devices/devicesSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { CloseWhenRemoved } from '#/ui/navigation/CloseWhenRemoved';
import { AddNewRoutineScreen } from './AddNewRoutineScreen';
import { EditRoutinesScreen } from './EditRoutinesScreen';
import { RoutinesScreen } from './RoutinesScreen';

vi.mock('#/communication/cloud/socket/socket');
const { reservedIds } = vi.hoisted(() => ({ reservedIds: [] as string[] }));
vi.mock('#/communication/cloud/document/settingsRecords', async (load) => ({
  ...(await load<object>()),
  idsKeptAside: () => reservedIds,
}));

const screens = {
  [Route.ROUTINES]: RoutinesScreen,
  [ModalRoute.ADD_ROUTINE]: AddNewRoutineScreen,
  [ModalRoute.EDIT_ROUTINES]: EditRoutinesScreen,
  // These tests only check that the editor of a task opens.
  [ModalRoute.EDIT_TASK]: () => null,
};

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  reservedIds.length = 0;
  home = openTestControls();
  for (const name of ['lamp', 'other']) home.addDevice(name, {}, { onboardingComplete: true });
  home.show(
    <AlertProvider>
      <TestScreens screens={screens} />
      <CloseWhenRemoved />
    </AlertProvider>,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

const store = (...routines: Routine[]) => {
  for (const routine of routines) home.store.dispatch(routineActions.addRoutine(routine));
};
const stored = () => home.store.getState().routines;
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last();
const openScreen = () => navigationRef.getCurrentRoute()?.name;
const queueOf = (id: string) => getDeviceById(id)(home.store.getState())?.routinesRequireUpdate ?? [];
const sentRoutines = () =>
  home.takeSent().map(([to, message]) => `${to} ${JSON.stringify(message).match(/"action":"(\w+)"/)?.[1]}`);

async function addTask(task: ScheduleTask) {
  await userEvent.click(button('Add new task'));
  await expect.poll(openScreen).toBe(ModalRoute.EDIT_TASK);
  const params = navigationRef.getCurrentRoute()!.params as { handleSubmitTask(task: ScheduleTask): void };
  navigationRef.goBack();
  params.handleSubmitTask(task);
}

test.each([
  [[7, 6], 'Weekend 06:30'],
  [[5, 1, 2, 3, 4], 'Weekdays 06:30'],
  [[3, 1], 'Mo, We 06:30'],
  [[1, 2, 3, 4, 5, 6, 7], 'Every day 06:30'],
  [[1, 2, 3, 4, 6, 7], 'Mo, Tu, We, Th, Sa, Su 06:30'],
])('a routine on the days %j shows "%s", even on a narrow phone', async (dayOfWeek, line) => {
  const { innerWidth, innerHeight } = window;
  await page.viewport(320, 640);
  store(wakeup(['lamp'], { dayOfWeek }));
  const when = page.getByText(line);
  await expect.element(when).toBeVisible();
  const { scrollWidth, clientWidth } = when.element();
  expect(scrollWidth).toBeLessThanOrEqual(clientWidth);
  await page.viewport(innerWidth, innerHeight);
});

test('a switch in the list deletes the routine from its devices and restores it', async () => {
  store(wakeup(['lamp']));
  await userEvent.click(page.getByRole('switch'));
  expect(stored()[201]?.isEnabled).toBe(false);
  expect(sentRoutines()).toContain('lamp delete');
  await userEvent.click(page.getByRole('switch'));
  expect(stored()[201]?.isEnabled).toBe(true);
  expect(sentRoutines()).toContain('lamp put');
});

test('a new routine needs a name, a day and a task, gets a free id and is sent to its devices', async () => {
  store(wakeup(['other'], { isEnabled: false }));
  reservedIds.push('202');
  const now = new Date();
  navigate(ModalRoute.ADD_ROUTINE);
  const save = button('Save routine');
  await userEvent.fill(page.getByLabelText('Name'), ' Wakeup ');
  await userEvent.click(button('Monday'));
  await expect.element(save).toBeDisabled();
  await expect.element(page.getByText('Available devices: 2')).toBeVisible();
  await addTask(lampTask(['lamp']));
  await expect.element(page.getByText('Available devices: 1')).toBeVisible();
  await userEvent.dblClick(save);
  await expect.poll(openScreen).toBe(Route.ROUTINES);
  expect(Object.keys(stored())).toEqual(['201', '203']);
  expect(stored()[203]).toMatchObject({ name: 'Wakeup 2', isEnabled: true, dayOfWeek: [1] });
  expect(
    Math.abs(stored()[203]!.hour * 60 + stored()[203]!.minute - now.getHours() * 60 - now.getMinutes()) %
      1439,
  ).toBeLessThan(2);
  expect(sentRoutines()).toContain('lamp put');
});

test('an open form drops a lamp that another phone removes, even while its task is being edited', async () => {
  navigate(ModalRoute.ADD_ROUTINE);
  await addTask(lampTask(['lamp', 'other']));
  await userEvent.fill(page.getByLabelText('Name'), 'Wakeup');
  await userEvent.click(button('Monday'));
  const remove = (id: string) =>
    home.store.dispatch(deviceActions.removeDevice(getDeviceById(id)(home.store.getState())!));
  remove('lamp');
  await userEvent.click(button(/^other/));
  const { handleSubmitTask } = navigationRef.getCurrentRoute()!.params as {
    handleSubmitTask(task: ScheduleTask): void;
  };
  remove('other');
  navigationRef.goBack();
  handleSubmitTask(lampTask(['other']));
  await expect.element(page.getByText('Available devices: 0')).toBeVisible();
  await expect.element(button('Save routine')).toBeDisabled();
});

test('a device cannot have two routines at the same time on the same day, even if one is disabled', async () => {
  const now = new Date();
  const time = { hour: now.getHours(), minute: now.getMinutes() };
  const tasks = [lampTask(['other']), lampTask(['lamp'])];
  // The form starts with the current time. The next minute may begin before it opens, so both minutes have a routine.
  store(wakeup([], { ...time, tasks, isEnabled: false }));
  store(wakeup([], { id: 202, hour: time.hour, minute: time.minute + 1, tasks }));
  navigate(ModalRoute.ADD_ROUTINE);
  await userEvent.fill(page.getByLabelText('Name'), 'Late');
  await userEvent.click(button('Monday'));
  await addTask(lampTask(['lamp']));
  await userEvent.click(button('Save routine'));
  await expect.element(page.getByText(/^Only 1 routine task/)).toBeVisible();
  await userEvent.click(button('OK'));
  expect([openScreen(), Object.keys(stored()).length]).toEqual([ModalRoute.ADD_ROUTINE, 2]);
  await userEvent.click(button('Monday'));
  await userEvent.click(button('Saturday'));
  await userEvent.click(button('Save routine'));
  await expect.poll(() => stored()[203]?.dayOfWeek).toEqual([6]);
});

test('an edit is sent to the devices of the old and the new tasks, but a new name is not', async () => {
  store(wakeup(['lamp']));
  navigate(ModalRoute.EDIT_ROUTINES, { routineId: 201, deviceCount: 0 });
  await userEvent.fill(page.getByLabelText('Name'), 'Early');
  await userEvent.click(button('Save routine'));
  await expect.poll(openScreen).toBe(Route.ROUTINES);
  expect([stored()[201]?.name, sentRoutines()]).toEqual(['Early', []]);

  home.connect('lamp', { status: 'unreachable' });
  navigate(ModalRoute.EDIT_ROUTINES, { routineId: 201, deviceCount: 0 });
  await addTask(lampTask(['other']));
  await userEvent.click(button('Save routine'));
  await expect.poll(openScreen).toBe(Route.ROUTINES);
  expect([stored()[201]?.tasks.length, queueOf('lamp')]).toEqual([2, [201]]);
  expect(sentRoutines().slice(0, 2)).toEqual(['other delete', 'other put']);
});

test('a device that a task contains but does not control can have its own task', async () => {
  home.addDevice('purifier', {}, { onboardingComplete: true, productId: ProductIds.AIR_PUVRA });
  navigate(ModalRoute.ADD_ROUTINE);
  await addTask(lampTask(['lamp', 'purifier']));
  await expect.element(page.getByText('Available devices: 2')).toBeVisible();
  await userEvent.click(button('Add new task'));
  await expect.poll(openScreen).toBe(ModalRoute.EDIT_TASK);
  expect(navigationRef.getCurrentRoute()?.params).toMatchObject({ alreadyTaskedDevices: ['lamp'] });
});

test('shows an alert if there is no room for another routine', async () => {
  reservedIds.push(...Array.from({ length: 99 }, (_, index) => String(201 + index)));
  navigate(ModalRoute.ADD_ROUTINE);
  await addTask(lampTask(['lamp']));
  await userEvent.fill(page.getByLabelText('Name'), 'One more');
  await userEvent.click(button('Monday'));
  await userEvent.click(button('Save routine'));
  await expect.element(page.getByRole('alertdialog', { name: 'No more fit' })).toBeVisible();
  await userEvent.click(button('OK'));
});

test('editing a task keeps a task that another phone adds in the meantime', async () => {
  const [own, theirs] = [lampTask(['lamp']), lampTask(['other'])];
  store(wakeup([], { tasks: [own] }));
  navigate(ModalRoute.EDIT_ROUTINES, { routineId: 201, deviceCount: 0 });
  await userEvent.fill(page.getByLabelText('Name'), 'Early');
  await userEvent.click(button(/Brightness: 50%/));
  const { handleSubmitTask } = navigationRef.getCurrentRoute()!.params as {
    handleSubmitTask(task: ScheduleTask): void;
  };
  store(wakeup([], { tasks: [own, theirs], hour: 7 }));
  await expect.element(page.getByText('Available devices: 0')).toBeInTheDocument();
  navigationRef.goBack();
  handleSubmitTask(lampTask(['lamp'], 80));
  await userEvent.click(button('Save routine'));
  const tasks = [lampTask(['lamp'], 80), theirs];
  await expect.poll(() => stored()[201]).toEqual(wakeup([], { name: 'Early', tasks, hour: 7 }));
});

test('a removed routine is deleted from its devices, and the form closes soon, even for 60 devices', async () => {
  store(wakeup([], { tasks: [{ ...lampTask(['lamp']), name: 'lamp' }] }));
  navigate(ModalRoute.EDIT_ROUTINES, { routineId: 201, deviceCount: 60 });
  await userEvent.click(button('Remove'));
  await userEvent.click(button('Yes'));
  expect(stored()).toEqual({});
  expect(sentRoutines()).toContain('lamp delete');
  expect(openScreen()).toBe(ModalRoute.EDIT_ROUTINES);
  await expect.poll(openScreen).toBe(Route.ROUTINES);
});
