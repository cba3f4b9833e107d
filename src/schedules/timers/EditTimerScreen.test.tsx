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

const tea: Timer = { id: 1, name: 'Tea', duration: 300_000, tasks: [lampTask(['lamp'])] };
const inAnHour = Date.now() + 3_600_000;
const running = { runningUntil: inAnHour, savedDevices: ['lamp'] };
const eggs: Timer = { ...tea, id: 2, name: 'Eggs' };

let home: ReturnType<typeof openTestControls>;

beforeEach(async () => {
  vi.restoreAllMocks();
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  await showScreens(home, { [Route.TIMERS]: EmptyScreen, [ModalRoute.EDIT_TIMER]: EditTimerScreen });
});

function store(timer: Timer) {
  home.store.dispatch(timerActions.updateTimer(timer));
}

function storedTea() {
  return home.store.getState().timers[tea.id];
}

function openForm({ id }: Timer) {
  navigate(ModalRoute.EDIT_TIMER, { timerId: id, deviceCount: 1 });
}

it('a timer that starts while its form is open still runs after saving', async () => {
  store(tea);
  openForm(tea);
  await userEvent.fill(page.getByLabelText('Name'), 'Coffee');

  store({ ...tea, ...running });
  await userEvent.click(button('Save timer'));

  await expect.poll(storedTea).toEqual({ ...tea, ...running, name: 'Coffee' });
});

describe('when the user has removed a timer, but its lamp hasn’t confirmed that yet,', () => {
  let letLampConfirm: () => void;

  beforeEach(async () => {
    const confirmation = createDeferred();
    letLampConfirm = confirmation.resolve;
    vi.spyOn(timerCommands, 'deleteTimerFromDevice').mockReturnValue(confirmation.promise);
    store({ ...tea, ...running });
    openForm(tea);
    await userEvent.click(button('Remove'));
    await userEvent.click(button('Yes'));
  });

  it('the timer is kept until the lamp does', async () => {
    expect(storedTea()).toBeDefined();
    letLampConfirm();
    await expect.poll(storedTea).toBeUndefined();
  });

  it('the user can open another timer, whose form then stays open', async () => {
    await leaveForm();
    store(eggs);
    openForm(eggs);

    letLampConfirm();
    await expect.poll(storedTea).toBeUndefined();

    const LONG_ENOUGH_TO_CLOSE = 1000;
    await sleep(LONG_ENOUGH_TO_CLOSE);
    expect(openScreen()).toBe(ModalRoute.EDIT_TIMER);
  });

  async function leaveForm() {
    navigationRef.goBack();
    await expect.element(button('Save timer')).not.toBeInTheDocument();
  }
});
