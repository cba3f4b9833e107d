import { type RouteProp, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { useLast } from '#/core/useLast';
import { getTimerById, timerActions } from '#/devices/schedules/timersSlice';
import { useAlert } from '#/ui/alerts/AlertProvider';
import { getProgressTime } from '../form/getProgressTime';
import { useDelayedClose } from '../form/useDelayedClose';
import { describeTimerFailure } from './describeTimerFailure';
import { stopTimer } from './runTimer';
import { TimerFormView, type TimerValues } from './TimerFormView';
import { MS_PER_DEVICE } from './TimerItem';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_TIMER]: { timerId: number; deviceCount: number };
  }
}

export function EditTimerScreen() {
  const { timerId, deviceCount } = useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_TIMER>>().params;
  const { t } = useTranslation();
  const { show } = useAlert();
  const { isEditing, setIsEditing, closeAfter } = useDelayedClose();
  const shown = useLast(useSelector(getTimerById(timerId)));
  const readTimer = () => getTimerById(timerId)(getState());

  const save = (values: TimerValues) => {
    const timer = readTimer();
    // Changes the timer as it is stored now, since it may have been started or stopped after the form was opened.
    if (timer) dispatch(timerActions.updateTimer({ ...timer, ...values }));
    closeAfter(0);
  };
  const remove = async () => {
    const timer = readTimer();
    if (timer?.runningUntil) {
      setIsEditing(true);
      try {
        await stopTimer(timer);
      } catch (error) {
        setIsEditing(false);
        return show({ title: t('timer:error:delete'), message: describeTimerFailure(error, t) });
      }
    }
    closeAfter(timer?.runningUntil ? getProgressTime(deviceCount, MS_PER_DEVICE) : 0, 'removed');
    dispatch(timerActions.deleteTimer(timerId));
  };

  if (!shown) return null;
  return (
    <TimerFormView
      initialValues={shown}
      headline={t('timer:edit_timer')}
      onSubmit={save}
      onDelete={remove}
      isEditing={isEditing}
    />
  );
}
