import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { timerCommands } from '#/control/routines/timerCommands';
import { openTestControls } from '#/control/testing/openTestControls';
import { lampTask } from '#/control/testing/schedules';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { createDeferred } from '#/devices/testing/createDeferred';
import { button, EmptyScreen, openScreen, showScreens } from '#/effects/testing/showScreens';
import { EditTimerScreen } from './EditTimerScreen';
import { MS_PER_DEVICE } from './TimerItem';

const screens = { [Route.TIMERS]: EmptyScreen, [ModalRoute.EDIT_TIMER]: EditTimerScreen };

const tea: Timer = { id: 1, name: 'Tea', duration: 300_000, tasks: [lampTask(['lamp'])] };
const eggs: Timer = { ...tea, id: 2, name: 'Eggs' };

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  vi.restoreAllMocks();
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  await showScreens(home, screens);
});

it('doesn’t stop a timer that was started after the form was opened', async () => {
  store(tea);
  open(tea);
  await userEvent.fill(page.getByLabelText('Name'), 'Coffee');

  const running = { ...tea, runningUntil: Date.now() + 60_000, savedDevices: ['lamp'] };
  store(running);
  await userEvent.click(button('Save timer'));

  await expect.poll(() => stored(tea)).toEqual({ ...running, name: 'Coffee' });
});

it('removes a running timer once its devices have responded, without closing another screen', async () => {
  const response = createDeferred();
  vi.spyOn(timerCommands, 'deleteTimerFromDevice').mockReturnValue(response.promise);
  store({ ...tea, runningUntil: Date.now() + 60_000, savedDevices: ['lamp'] });
  store(eggs);

  open(tea);
  await userEvent.click(button('Remove'));
  await userEvent.click(button('Yes'));
  navigationRef.goBack();
  await expect.element(button('Save timer')).not.toBeInTheDocument();
  open(eggs);
  expect(stored(tea)).toBeDefined();

  response.resolve();

  await expect.poll(() => stored(tea)).toBeUndefined();
  const closingTime = 2 * MS_PER_DEVICE;
  await new Promise((resolve) => setTimeout(resolve, closingTime));
  expect(openScreen()).toBe(ModalRoute.EDIT_TIMER);
});

function open({ id }: Timer) {
  navigate(ModalRoute.EDIT_TIMER, { timerId: id, deviceCount: 1 });
}

function store(timer: Timer) {
  home.store.dispatch(timerActions.updateTimer(timer));
}

function stored({ id }: Timer) {
  return home.store.getState().timers[id];
}
