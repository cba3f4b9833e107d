import { findFreeNumber } from '#/communication/cloud/sync/freeNumbers';
import { numberDuplicate } from '#/core/duplicateNames';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { useUserTask } from '#/ui/useUserTask';
import { useDelayedClose } from '../form/useDelayedClose';
import { TimerFormView, type TimerValues } from './TimerFormView';

const newTimer: TimerValues = { name: '', duration: 300_000, tasks: [] };

export function AddNewTimerScreen() {
  const { closeAfter } = useDelayedClose();
  const { run: save } = useUserTask(async (values: TimerValues) => {
    const timers = getTimers(getState());
    const id = findFreeNumber('timers');
    dispatch(timerActions.addTimer({ ...values, id, name: numberDuplicate(timers, values.name) }));
    closeAfter(0);
  });
  return <TimerFormView initialValues={newTimer} onSubmit={save} />;
}
