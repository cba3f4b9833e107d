import { StackActions, useNavigation, useRoute } from '@react-navigation/native';
import { useCallback } from 'react';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route } from '#/core/navigation/routes';
import { ownEntry } from '#/core/ownEntry';

/** Where that is listed which a form has made. */
const pages = {
  [ModalRoute.ADD_AUTOMATION]: Route.AUTOMATION,
  [ModalRoute.ADD_ROUTINE]: Route.ROUTINES,
  [ModalRoute.ADD_TIMER]: Route.TIMERS,
};

/** Leads from a form that is done back to the tabs. Something new shows there, on whichever page it was begun. */
export function useLeavingForm() {
  const navigation = useNavigation();
  const { name } = useRoute();
  return useCallback(() => {
    navigation.dispatch(StackActions.popToTop());
    const page = ownEntry(pages, name);
    if (page) navigate(page);
  }, [navigation, name]);
}
