import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { timerState } from '#/control/routines/timerState';
import { openTestControls } from '#/control/testing/openTestControls';
import { lampTask } from '#/control/testing/schedules';
import { TestScreens } from '#/control/testing/TestScreens';
import { updateCloudTime } from '#/core/cloudTime';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { CloseWhenRemoved } from '#/ui/navigation/CloseWhenRemoved';
import { ScheduleRow } from '../ScheduleRow';
import { EditTimerScreen } from './EditTimerScreen';
import { MS_PER_DEVICE } from './TimerItem';
import { TimersScreen } from './TimersScreen';

vi.mock('#/communication/cloud/socket/socket');
vi.mock('../ScheduleRow', async (load) => {
  const { ScheduleRow } = await load<typeof import('../ScheduleRow')>();
  return { ScheduleRow: vi.fn(ScheduleRow) };
});

const screens = { [Route.TIMERS]: TimersScreen, [ModalRoute.EDIT_TIMER]: EditTimerScreen };
const tea: Timer = {
  id: 1,
  name: 'Tea',
  duration: 300_000,
  tasks: [{ ...lampTask(['lamp']), name: 'lamp' }],
};

/** Sets how far cloud time is ahead of this machine's clock, in milliseconds. */
const setCloudTime = (ahead: number) =>
  updateCloudTime(new Date(Date.now() + ahead).toUTCString(), Date.now());

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  vi.restoreAllMocks();
  setCloudTime(0);
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.show(
    <AlertProvider>
      <TestScreens screens={screens} />
      <CloseWhenRemoved />
    </AlertProvider>,
  );
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

const storeTimer = (change: Partial<Timer> = {}) =>
  home.store.dispatch(timerActions.updateTimer({ ...tea, ...change }));
const stored = () => home.store.getState().timers[1];
const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
const mockAddTimer = (...devices: string[]) =>
  vi.spyOn(timerState, 'addTimerToDevice').mockImplementation(async () => devices);
const mockDeleteTimer = () =>
  vi.spyOn(timerState, 'deleteTimerFromDevice').mockImplementation(async () => {});

test('starting a timer stores the devices that run it, and stopping it keeps those out of reach', async () => {
  storeTimer({ tasks: [lampTask(['lamp', 'away'])] });
  mockAddTimer('lamp', 'away');
  const remove = mockDeleteTimer();
  await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible();
  await userEvent.click(button('Start'));
  await expect.element(page.getByText(/4 min\., 5\d sec\./)).toBeVisible();
  expect(stored()?.savedDevices).toEqual(['lamp', 'away']);
  await expect.element(button('Stop')).toBeEnabled();
  await userEvent.click(button('Stop'));
  await expect.poll(() => stored()?.runningUntil).toBe(0);
  expect(remove.mock.calls[0]?.[0].savedDevices).toEqual(['lamp', 'away']);
  expect(stored()?.savedDevices).toEqual(['away']);
});

test('while a timer runs, only its time is rendered again', async () => {
  storeTimer({ runningUntil: Date.now() + 110_000 });
  storeTimer({ id: 2 });
  const time = page.getByText(/^1 min\., \d+ sec\.$/);
  await expect.element(time).toBeVisible();
  const { textContent } = time.element();
  const rowsDrawn = vi.mocked(ScheduleRow).mock.calls.length;
  expect(rowsDrawn).toBeGreaterThan(0);
  await expect.poll(() => time.element().textContent).not.toBe(textContent);
  expect(ScheduleRow).toHaveBeenCalledTimes(rowsDrawn);
});

test.each([
  ['Not reachable', async () => []],
  [/^Some of the devices in this timer/, async () => Promise.reject('No routine slots left')],
])('a start that fails shows "%s", and the timer does not run', async (message, add) => {
  storeTimer();
  vi.spyOn(timerState, 'addTimerToDevice').mockImplementation(add);
  await userEvent.click(button('Start'));
  await expect.element(page.getByRole('alertdialog', { name: 'Saving Timer Failed' })).toBeVisible();
  await expect.element(page.getByText(message)).toBeVisible();
  await userEvent.click(button('OK'));
  await expect.element(button('Start')).toBeEnabled();
  expect(stored()).toEqual(tea);
});

test('a timer ends immediately, but continues if the cloud then shows that this phone’s clock is fast', async () => {
  let answer = () => {};
  const isAnswered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  vi.spyOn(homeSync, 'untilRead').mockReturnValue(isAnswered);
  storeTimer({ runningUntil: Date.now() - 1000, savedDevices: ['lamp'] });
  await expect.element(button('Start')).toBeVisible();
  await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible();
  setCloudTime(-120_000);
  answer();
  await expect.element(button('Stop')).toBeVisible();
  await expect.element(page.getByText(/^1 min\., 5\d sec\.$/)).toBeVisible();
  expect(stored()?.runningUntil).toBeGreaterThan(0);
});

test('a running timer that is made shorter still shows the time that its lamp has left', async () => {
  storeTimer({ duration: 300_000, runningUntil: Date.now() + 10_800_000, savedDevices: ['lamp'] });
  await expect.element(page.getByText(/^179 min\./)).toBeVisible();
});

test('a timer that is started again right after its end keeps running', async () => {
  const slots = vi.spyOn(timerState, 'updateDeviceSlot').mockImplementation(() => {});
  storeTimer({ runningUntil: Date.now() + 300, savedDevices: ['lamp'] });
  await expect.poll(() => stored()?.runningUntil).toBe(0);
  const again = { runningUntil: Date.now() + 60_000, savedDevices: ['lamp'] };
  storeTimer(again);
  await expect.poll(() => slots.mock.calls.length).toBe(1);
  expect(stored()).toMatchObject(again);
});

test('a timer that is removed right after its end stays removed', async () => {
  const slots = vi.spyOn(timerState, 'updateDeviceSlot').mockImplementation(() => {});
  storeTimer({ runningUntil: Date.now() - 1 });
  await expect.poll(() => stored()?.runningUntil).toBe(0);
  home.store.dispatch(timerActions.deleteTimer(1));
  await expect.poll(() => slots.mock.calls.length).toBe(1);
  expect(stored()).toBeUndefined();
});

test('an edit does not stop a timer that was started after the form was opened', async () => {
  storeTimer();
  navigate(ModalRoute.EDIT_TIMER, { timerId: 1, deviceCount: 1 });
  await userEvent.fill(page.getByLabelText('Name'), 'Coffee');
  const running = { runningUntil: Date.now() + 60_000, savedDevices: ['lamp'] };
  storeTimer(running);
  await userEvent.click(button('Save timer'));
  await expect.poll(stored).toMatchObject({ name: 'Coffee', ...running });
});

test('a running timer is removed once its devices have answered, without closing another screen', async () => {
  storeTimer({ runningUntil: Date.now() + 60_000, savedDevices: ['lamp'] });
  let answer = () => {};
  const deletion = new Promise<void>((resolve) => {
    answer = resolve;
  });
  vi.spyOn(timerState, 'deleteTimerFromDevice').mockReturnValue(deletion);
  navigate(ModalRoute.EDIT_TIMER, { timerId: 1, deviceCount: 1 });
  await userEvent.click(button('Remove'));
  await userEvent.click(button('Yes'));
  navigationRef.goBack();
  await expect.element(button('Save timer')).not.toBeInTheDocument();
  storeTimer({ id: 2 });
  navigate(ModalRoute.EDIT_TIMER, { timerId: 2, deviceCount: 1 });
  expect(stored()).toBeDefined();
  answer();
  await expect.poll(stored).toBeUndefined();
  await new Promise((resolve) => setTimeout(resolve, 2 * MS_PER_DEVICE));
  expect(navigationRef.getCurrentRoute()?.name).toBe(ModalRoute.EDIT_TIMER);
});
