import { useTranslation } from 'react-i18next';
import { findFreeNumber } from '#/communication/cloud/sync/freeNumbers';
import { routineCommands } from '#/control/routines/routineCommands';
import { findTask } from '#/control/routines/slotPuts';
import { numberDuplicate } from '#/core/duplicateNames';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getDeviceList } from '#/devices/devicesSlice';
import { getEffects } from '#/devices/effects/effectsSlice';
import { getRoutines, type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { useAlert } from '#/ui/alerts/AlertProvider';
import { useUserTask } from '#/ui/useUserTask';
import { useDelayedClose } from '../form/useDelayedClose';
import { RoutineFormView, type RoutineValues } from './RoutineFormView';

export function AddNewRoutineScreen() {
  const { t } = useTranslation();
  const { show } = useAlert();
  const { closeAfter } = useDelayedClose();

  const { run: save } = useUserTask(async (values: RoutineValues) => {
    const routines = getRoutines(getState());
    if (routines.some((other) => conflicts(values, other)))
      return show({ title: '', message: t('routine:error') });
    const routine: Routine = {
      ...values,
      id: findFreeNumber('routines'),
      name: numberDuplicate(routines, values.name),
      isEnabled: true,
      type: 'FIXED_TIME',
    };
    dispatch(routineActions.addRoutine(routine));
    routineCommands.addRoutineToAllDevices(routine, getEffects(getState()));
    closeAfter(0);
  });
  return <RoutineFormView onSave={save} />;
}

/** Whether a device has something to do in both routines at the same time. */
const conflicts = (one: RoutineValues, other: RoutineValues): boolean =>
  one.hour === other.hour &&
  one.minute === other.minute &&
  one.dayOfWeek.some((day) => other.dayOfWeek.includes(day)) &&
  getDeviceList(getState()).some((device) => findTask(one, device) && findTask(other, device));
