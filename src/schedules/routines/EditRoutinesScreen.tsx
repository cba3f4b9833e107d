import { type RouteProp, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { routineCommands } from '#/control/routines/routineCommands';
import { isDeepEqual } from '#/core/isDeepEqual';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { useLast } from '#/core/useLast';
import { getRoutineById, getSchedule, routineActions } from '#/devices/schedules/routinesSlice';
import { getProgressTime } from '../form/getProgressTime';
import { useDelayedClose } from '../form/useDelayedClose';
import { RoutineFormView, type RoutineValues } from './RoutineFormView';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.EDIT_ROUTINES]: { routineId: number; deviceCount: number };
  }
}

/** How long the form stays open after saving, for each device that the change has to reach. */
const MS_PER_DEVICE = 1000;

export function EditRoutinesScreen() {
  const { routineId, deviceCount } =
    useRoute<RouteProp<AppScreens, typeof ModalRoute.EDIT_ROUTINES>>().params;
  const { t } = useTranslation();
  const { isEditing, closeAfter } = useDelayedClose();
  const shown = useLast(useSelector(getRoutineById(routineId)));
  const readRoutine = () => getRoutineById(routineId)(getState());

  const save = (values: RoutineValues) => {
    const before = readRoutine();
    if (!before) return;
    const after = { ...before, ...values };
    dispatch(routineActions.updateRoutine(after));
    if (!isDeepEqual(getSchedule(before), getSchedule(after)))
      routineCommands.updateRoutineOnAllDevices(before, after);
    closeAfter(getProgressTime(deviceCount, MS_PER_DEVICE));
  };
  const remove = () => {
    const routine = readRoutine();
    if (!routine) return;
    closeAfter(routine.isEnabled ? getProgressTime(deviceCount, MS_PER_DEVICE) : 0, 'removed');
    dispatch(routineActions.deleteRoutine(routineId));
    if (routine.isEnabled) routineCommands.deleteRoutineFromAllDevices(routine);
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
