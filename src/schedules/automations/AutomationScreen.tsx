/*
 * Shows the list of automations, or a view for an empty list while the store has none, and
 * switches between them as the store changes.
 */
import { useSelector } from 'react-redux';
import { getAutomations } from '#/devices/schedules/automationsSlice';
import { EmptyListView, Location } from '#/ui/emptyList/EmptyListView';
import { AutomationListView } from './AutomationListView';

export const AutomationScreen = () =>
  useSelector(getAutomations).length === 0 ? (
    <EmptyListView location={Location.automations} />
  ) : (
    <AutomationListView />
  );
