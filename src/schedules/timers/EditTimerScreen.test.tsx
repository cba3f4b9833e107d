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

it('a timer that was started while its form was open keeps running when it gets a new name', async () => {
  store(tea);
  openForm(tea);
  await userEvent.fill(page.getByLabelText('Name'), 'Coffee');

  const runningTea = storeAsRunning(tea);
  await userEvent.click(button('Save timer'));

  await expect.poll(() => stored(tea)).toEqual({ ...runningTea, name: 'Coffee' });
});

// The app removes a running timer only after its lamp has stopped it. Then the timer's form closes automatically.
describe('if the user removes a running timer, but opens another one before the lamp responds,', () => {
  let letLampRespond: () => void;

  beforeEach(async () => {
    const response = createDeferred();
    letLampRespond = () => response.resolve();
    vi.spyOn(timerCommands, 'deleteTimerFromDevice').mockReturnValue(response.promise);
    storeAsRunning(tea);
    store(eggs);

    openForm(tea);
    await userEvent.click(button('Remove'));
    await userEvent.click(button('Yes'));
    navigationRef.goBack(); // the user doesn't wait until the form closes
    await expect.element(button('Save timer')).not.toBeInTheDocument();
    openForm(eggs);
  });

  it('the first timer is removed once the lamp has responded', async () => {
    expect(stored(tea)).toBeDefined();
    letLampRespond();
    await expect.poll(() => stored(tea)).toBeUndefined();
  });

  it('the form of the other timer stays open', async () => {
    letLampRespond();
    await expect.poll(() => stored(tea)).toBeUndefined();

    const delayBeforeFirstFormWouldClose = MS_PER_DEVICE; // forms wait this long for each device, here only one
    await sleep(2 * delayBeforeFirstFormWouldClose);
    expect(openScreen()).toBe(ModalRoute.EDIT_TIMER);
  });
});

function openForm({ id }: Timer) {
  navigate(ModalRoute.EDIT_TIMER, { timerId: id, deviceCount: 1 });
}

function store(timer: Timer) {
  home.store.dispatch(timerActions.updateTimer(timer));
}

/** Stores that a timer runs on the lamp for another minute, and returns the timer. */
function storeAsRunning(timer: Timer): Timer {
  const running = { ...timer, runningUntil: Date.now() + 60_000, savedDevices: ['lamp'] };
  store(running);
  return running;
}

function stored({ id }: Timer) {
  return home.store.getState().timers[id];
}
