import { StackActions, useNavigation } from '@react-navigation/native';
import { useEffect } from 'react';

/**
 * Back to the first screen, for what only the screen itself knows. A screen whose device, room, group,
 * routine or timer is removed closes without this.
 */
export function useLeaveWhen(isOver: boolean) {
  const navigation = useNavigation();
  useEffect(() => {
    if (isOver) navigation.dispatch(StackActions.popToTop());
  }, [isOver, navigation]);
}
