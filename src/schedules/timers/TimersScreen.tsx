import { useSelector } from 'react-redux';
import { getTimers } from '#/devices/schedules/timersSlice';
import { EmptyListView, Location } from '#/ui/emptyList/EmptyListView';
import { TimersListView } from './TimersListView';

export const TimersScreen = () =>
  useSelector(getTimers).length === 0 ? <EmptyListView location={Location.timers} /> : <TimersListView />;
