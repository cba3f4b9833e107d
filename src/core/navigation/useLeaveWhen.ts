import { StackActions, useNavigation } from '@react-navigation/native';
import { useEffect } from 'react';

/**
 * Returns to the first screen when `isOver` is true. Not needed for a removed device, room, group, routine or timer:
 * its screens close automatically.
 */
export function useLeaveWhen(isOver: boolean) {
  const navigation = useNavigation();
  useEffect(() => {
    if (isOver) navigation.dispatch(StackActions.popToTop());
  }, [isOver, navigation]);
}
