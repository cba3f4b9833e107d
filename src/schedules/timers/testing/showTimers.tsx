import { expect, vi } from 'vitest';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { timerCommands } from '#/control/routines/timerCommands';
import { openTestControls } from '#/control/testing/openTestControls';
import { updateCloudTime } from '#/core/cloudTime';
import { createDeferred } from '#/core/testing/createDeferred';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { TimersListView } from '../TimersListView';

/** Sets how far the phone's clock is ahead of the cloud's, in milliseconds, as a response of the cloud shows it. */
function setPhoneAhead(milliseconds: number) {
  updateCloudTime(new Date(Date.now() - milliseconds).toUTCString(), Date.now());
}

/** Shows the list of timers in a home with two lamps, "lamp" and "other lamp". */
export function showTimers() {
  setPhoneAhead(0);
  const home = openTestControls();
  for (const lamp of ['lamp', 'other lamp']) home.addDevice(lamp, {}, { onboardingComplete: true });
  home.show(
    <AlertProvider>
      <TimersListView />
    </AlertProvider>,
  );
  const freeSlots = vi.spyOn(timerCommands, 'updateDeviceSlot');
  const getStored = ({ id }: Timer) => home.store.getState().timers[id];

  return {
    loseConnectionTo(lamp: string) {
      home.connect(lamp, { status: 'unreachable' });
    },

    /** Returns a timer as the phone has stored it. */
    getStored,
    store(timer: Timer) {
      home.store.dispatch(timerActions.updateTimer(timer));
    },
    remove({ id }: Timer) {
      home.store.dispatch(timerActions.deleteTimer(id));
    },

    async untilEnded(timer: Timer) {
      await expect.poll(() => getStored(timer)?.runningUntil).toBe(0);
    },
    /** Waits until the app has forgotten which devices had an ended timer. It does that after some seconds. */
    async untilDevicesForgotten() {
      // In the last step, the app frees the timer's slot on the devices.
      await expect.poll(() => freeSlots.mock.calls.length).toBe(1);
    },

    /** The cloud answers the next request only when the test calls `respond`. The response contains the cloud's time. */
    delayCloud() {
      const response = createDeferred();
      vi.spyOn(homeSync, 'untilRead').mockReturnValue(response.promise);
      return {
        respond({ phoneIsAheadBy }: { phoneIsAheadBy: number }) {
          setPhoneAhead(phoneIsAheadBy);
          response.resolve();
        },
      };
    },
  };
}
