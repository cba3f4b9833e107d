import { useNavigation } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { announceOutcome, type Outcome } from '#/ui/announceOutcome';
import { stayOpenParams } from '#/ui/navigation/CloseWhenRemoved';
import { useCloseForm } from '../useCloseForm';

/** Keeps a form open while the devices apply a change, and then closes it, unless the user has already left it. */
export function useDelayedClose() {
  const navigation = useNavigation();
  const closeForm = useCloseForm();
  const [isEditing, setEditing] = useState(false);
  const isUnmounted = useRef(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => {
    isUnmounted.current = false;
    return () => {
      isUnmounted.current = true;
      clearTimeout(timer.current);
    };
  }, []);

  const setIsEditing = useCallback(
    (isBusy: boolean) => {
      if (isUnmounted.current) return;
      setEditing(isBusy);
      navigation.setParams(isBusy ? stayOpenParams : { staysOpen: undefined });
    },
    [navigation],
  );
  const closeAfter = useCallback(
    (milliseconds: number, outcome: Outcome = 'saved') => {
      // The user may have opened another form by now, which must stay open.
      if (isUnmounted.current) return;
      const close = () => {
        announceOutcome(outcome);
        closeForm();
      };
      if (milliseconds === 0) return close();
      setIsEditing(true);
      timer.current = setTimeout(close, milliseconds);
    },
    [closeForm, setIsEditing],
  );
  return { isEditing, setIsEditing, closeAfter };
}
