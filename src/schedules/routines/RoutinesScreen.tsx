import { useSelector } from 'react-redux';
import { getRoutines } from '#/devices/schedules/routinesSlice';
import { EmptyListView, Location } from '#/ui/emptyList/EmptyListView';
import { RoutineListView } from './RoutineListView';

export const RoutinesScreen = () =>
  useSelector(getRoutines).length === 0 ? (
    <EmptyListView location={Location.routines} />
  ) : (
    <RoutineListView />
  );
