import { type RouteProp, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { routineState } from '#/control/routines/routineState';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import { useLast } from '#/core/useLast';
import { getRoutineById, getSchedule, routineActions } from '#/devices/schedules/routinesSlice';
import { timeForDevices } from '../form/timeForDevices';
import { useClosing } from '../form/useClosing';
import { RoutineFormView, type RoutineValues } from './RoutineFormView';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_ROUTINES]: { routineId: number; deviceCount: number };
  }
}

/** How long the form stays for each device that has to learn of the change. */
const MS_FOR_A_DEVICE = 1000;

export function EditRoutinesScreen() {
  const { routineId, deviceCount } =
    useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_ROUTINES>>().params;
  const { t } = useTranslation();
  const { isEditing, closeAfter } = useClosing();
  const shown = useLast(useSelector(getRoutineById(routineId)));
  const read = () => getRoutineById(routineId)(getState());

  const save = (values: RoutineValues) => {
    const before = read();
    if (!before) return;
    const after = { ...before, ...values };
    dispatch(routineActions.updateRoutine(after));
    if (!sameData(getSchedule(before), getSchedule(after)))
      routineState.updateRoutineOnAllDevices(before, after);
    closeAfter(timeForDevices(deviceCount, MS_FOR_A_DEVICE));
  };
  const remove = () => {
    const routine = read();
    if (!routine) return;
    closeAfter(routine.isEnabled ? timeForDevices(deviceCount, MS_FOR_A_DEVICE) : 0, 'removed');
    dispatch(routineActions.deleteRoutine(routineId));
    if (routine.isEnabled) routineState.deleteRoutineFromAllDevices(routine);
  };

  if (!shown) return null;
  return (
    <RoutineFormView
      initialValues={shown}
      headline={t('routine:subtitle_edit')}
      onSave={save}
      onRemove={remove}
      isEditing={isEditing}
    />
  );
}
