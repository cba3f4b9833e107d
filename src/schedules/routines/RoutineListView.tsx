import { useSelector } from 'react-redux';
import { routineCommands } from '#/control/routines/routineCommands';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getEffects } from '#/devices/effects/effectsSlice';
import { getRoutines, type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { countDevices } from '../form/countDevices';
import { ScheduleList } from '../ScheduleList';
import { RoutineItem } from './RoutineItem';

export const RoutineListView = () => (
  <ScheduleList
    items={useSelector(getRoutines)}
    renderRow={(routine) => (
      <RoutineItem
        routine={routine}
        handleTogglePress={(isEnabled) => enableRoutine(routine, isEnabled)}
        onPress={() =>
          navigate(ModalRoute.EDIT_ROUTINES, {
            routineId: routine.id,
            deviceCount: countDevices(routine.tasks),
          })
        }
      />
    )}
  />
);

function enableRoutine(routine: Routine, isEnabled: boolean) {
  const changed = { ...routine, isEnabled };
  dispatch(routineActions.updateRoutine(changed));
  if (isEnabled) routineCommands.addRoutineToAllDevices(changed, getEffects(getState()));
  else routineCommands.deleteRoutineFromAllDevices(changed);
}
