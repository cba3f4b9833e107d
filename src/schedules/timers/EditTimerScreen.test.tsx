import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { timerCommands } from '#/control/routines/timerCommands';
import { openTestControls } from '#/control/testing/openTestControls';
import { createTeaTimer } from '#/control/testing/schedules';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { createDeferred } from '#/core/testing/createDeferred';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { button } from '#/ui/testing/button';
import { EditTimerScreen } from './EditTimerScreen';

// Users rename and remove timers in a form. A running timer counts down on its lamps, so they have to remove it as well.

const tea = createTeaTimer(['lamp']);
const runningTea: Timer = { ...tea, runningUntil: Date.now() + tea.duration, savedDevices: ['lamp'] };

let home: ReturnType<typeof openTestControls>;
const getStored = () => home.store.getState().timers[tea.id];

beforeEach(async () => {
  home = openTestControls();
  home.addDevice('lamp', {});
  await showScreens(home, { [Route.TIMERS]: null, [ModalRoute.EDIT_TIMER]: <EditTimerScreen /> });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('renaming a timer doesn’t stop it if another phone has just started it', async () => {
  home.store.dispatch(timerActions.updateTimer(tea));
  openForm(tea);
  await userEvent.fill(page.getByLabelText('Name'), 'Coffee');

  home.store.dispatch(timerActions.updateTimer(runningTea));
  await userEvent.click(button('Save timer'));
  await expect.poll(getOpenScreen).toBe(Route.TIMERS);

  expect(getStored()).toEqual({ ...runningTea, name: 'Coffee' });
});

describe('while the lamp of a running timer hasn’t confirmed its removal yet,', () => {
  let answerOfLamp: ReturnType<typeof createDeferred<void>>;

  beforeEach(async () => {
    answerOfLamp = createDeferred();
    const deleteFromLamp = vi
      .spyOn(timerCommands, 'deleteTimerFromDevice')
      .mockReturnValue(answerOfLamp.promise);
    home.store.dispatch(timerActions.updateTimer(runningTea));
    openForm(runningTea);
    await userEvent.click(button('Remove'));
    await userEvent.click(button('Yes'));
    await expect.poll(() => deleteFromLamp).toHaveBeenCalledOnce();
  });

  it('the app keeps the timer, and only removes it afterwards', async () => {
    expect(getStored()).toEqual(runningTea);

    answerOfLamp.resolve();
    await expect.poll(getStored).toBeUndefined();
  });

  it('a form that the user opens in the meantime stays open', async () => {
    navigationRef.goBack();
    await expect.element(button('Save timer')).not.toBeInTheDocument();
    const eggs = { ...tea, id: 6, name: 'Eggs' };
    home.store.dispatch(timerActions.updateTimer(eggs));
    openForm(eggs);

    // The first form would close some time after the lamp's answer.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    answerOfLamp.resolve();
    await expect.poll(getStored).toBeUndefined();
    await vi.advanceTimersByTimeAsync(60_000);

    expect(getOpenScreen()).toBe(ModalRoute.EDIT_TIMER);
    expect(navigationRef.getCurrentRoute()?.params).toMatchObject({ timerId: eggs.id });
  });
});

function openForm({ id }: Timer) {
  navigate(ModalRoute.EDIT_TIMER, { timerId: id, deviceCount: 1 });
}
