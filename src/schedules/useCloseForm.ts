import { StackActions, useNavigation, useRoute } from '@react-navigation/native';
import { useCallback } from 'react';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { ownEntry } from '#/core/ownEntry';

/** Maps the route of each form to the tab that lists what the form creates. */
const tabsByRoute = {
  [ModalRoute.ADD_AUTOMATION]: Route.AUTOMATION,
  [ModalRoute.ADD_ROUTINE]: Route.ROUTINES,
  [ModalRoute.ADD_TIMER]: Route.TIMERS,
};

/**
 * Returns a function that closes the current form. If the form has created something, this also opens the tab that
 * lists it, because the form may have been opened from elsewhere.
 */
export function useCloseForm() {
  const navigation = useNavigation();
  const { name } = useRoute();
  return useCallback(() => {
    navigation.dispatch(StackActions.popToTop());
    const tab = ownEntry(tabsByRoute, name);
    if (tab) navigate(tab);
  }, [navigation, name]);
}
