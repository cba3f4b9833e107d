import { expect, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { timerCommands } from '#/control/routines/timerCommands';
import { openTestControls } from '#/control/testing/openTestControls';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { createDeferred } from '#/core/testing/createDeferred';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import {
  button,
  EmptyScreen,
  openScreen,
  openScreenParams,
  showScreens,
} from '#/effects/testing/showScreens';
import { EditTimerScreen } from '../EditTimerScreen';

/** Opens a home with a lamp and these timers. The lamp only confirms that a timer is deleted if the test says so. */
export async function openTimerHome(...timers: Timer[]) {
  const home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  const save = (timer: Timer) => void home.store.dispatch(timerActions.updateTimer(timer));
  timers.forEach(save);
  const confirmation = createDeferred();
  vi.spyOn(timerCommands, 'deleteTimerFromDevice').mockReturnValue(confirmation.promise);
  await showScreens(home, { [Route.TIMERS]: EmptyScreen, [ModalRoute.EDIT_TIMER]: EditTimerScreen });

  return {
    /** Returns a timer as the phone has stored it. */
    getStored: ({ id }: Timer) => home.store.getState().timers[id],

    openForm: ({ id }: Timer) => navigate(ModalRoute.EDIT_TIMER, { timerId: id, deviceCount: 1 }),
    async renameTo(name: string) {
      await userEvent.fill(page.getByLabelText('Name'), name);
    },
    async saveForm() {
      await userEvent.click(button('Save timer'));
      await expect.poll(openScreen).toBe(Route.TIMERS);
    },
    async removeTimer() {
      await userEvent.click(button('Remove'));
      await userEvent.click(button('Yes'));
    },
    async leaveForm() {
      navigationRef.goBack();
      await expect.element(button('Save timer')).not.toBeInTheDocument();
    },
    /** Returns the name of the timer whose form is open. */
    getOpenForm() {
      if (openScreen() !== ModalRoute.EDIT_TIMER) return 'none';
      const { timerId } = openScreenParams() as { timerId: number };
      return home.store.getState().timers[timerId]?.name;
    },

    otherPhoneSaves: save,
    lampConfirmsDeletion: confirmation.resolve,
    /** Skips a minute. Call this right after the event whose effects the test expects, so that it affects their timers. */
    async skipMinute() {
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
      await vi.advanceTimersByTimeAsync(60_000).finally(() => vi.useRealTimers());
    },
  };
}
