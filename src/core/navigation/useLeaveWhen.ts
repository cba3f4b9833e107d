import { StackActions, useNavigation } from '@react-navigation/native';
import { useEffect } from 'react';

/** Back to the first screen when what a screen shows is gone; whatever lies above it goes too. */
export function useLeaveWhen(isGone: boolean) {
  const navigation = useNavigation();
  useEffect(() => {
    if (isGone) navigation.dispatch(StackActions.popToTop());
  }, [isGone, navigation]);
}
