import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { timerCommands } from '#/control/routines/timerCommands';
import { openTestControls } from '#/control/testing/openTestControls';
import { lampTask } from '#/control/testing/schedules';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { createDeferred } from '#/core/testing/createDeferred';
import { sleep } from '#/core/time';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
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

it('a timer that was started after its form was opened still runs after the form is saved', async () => {
  storeTimer(tea);
  openForm(tea);
  await userEvent.fill(page.getByLabelText('Name'), 'Coffee');

  const runningTea = startTimer(tea);
  await userEvent.click(button('Save timer'));

  await expect.poll(() => findStored(tea)).toEqual({ ...runningTea, name: 'Coffee' });
});

// The app removes a running timer only after its lamp has stopped it, and then closes the timer's form. If the user has
// opened the form of another timer by then, that form must stay open.
describe('if the user opens another timer while a running one is being removed', () => {
  let letLampRespond: () => void;

  beforeEach(async () => {
    const response = createDeferred();
    letLampRespond = () => response.resolve();
    vi.spyOn(timerCommands, 'deleteTimerFromDevice').mockReturnValue(response.promise);
    startTimer(tea);
    storeTimer(eggs);

    openForm(tea);
    await userEvent.click(button('Remove'));
    await userEvent.click(button('Yes'));
    navigationRef.goBack(); // The user doesn't wait until the form closes.
    await expect.element(button('Save timer')).not.toBeInTheDocument();
    openForm(eggs);
  });

  it('the running timer is removed once its lamp has responded', async () => {
    expect(findStored(tea)).toBeDefined();
    letLampRespond();
    await expect.poll(() => findStored(tea)).toBeUndefined();
  });

  it('the form of the other timer stays open', async () => {
    letLampRespond();
    await expect.poll(() => findStored(tea)).toBeUndefined();

    // A form shows the removal for a moment for each of the timer's devices before it closes. Here, there is one device.
    const delayBeforeClosing = MS_PER_DEVICE;
    await sleep(2 * delayBeforeClosing);
    expect(openScreen()).toBe(ModalRoute.EDIT_TIMER);
  });
});

function openForm({ id }: Timer) {
  navigate(ModalRoute.EDIT_TIMER, { timerId: id, deviceCount: 1 });
}

function storeTimer(timer: Timer) {
  home.store.dispatch(timerActions.updateTimer(timer));
}

/** Stores that a timer runs on the lamp for another minute, and returns the timer. */
function startTimer(timer: Timer): Timer {
  const running = { ...timer, runningUntil: Date.now() + 60_000, savedDevices: ['lamp'] };
  storeTimer(running);
  return running;
}

function findStored({ id }: Timer) {
  return home.store.getState().timers[id];
}
