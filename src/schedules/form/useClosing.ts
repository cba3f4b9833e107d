import { useNavigation } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { closing } from '#/ui/navigation/LeaveWhatIsGone';
import { type Outcome, sayDone } from '#/ui/sayDone';
import { useLeavingForm } from '../useLeavingForm';

/** Closes a form after the time that the devices take; leaving it earlier cancels the wait. */
export function useClosing() {
  const navigation = useNavigation();
  const leaveForm = useLeavingForm();
  const [isEditing, setEditing] = useState(false);
  const isLeft = useRef(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => {
    isLeft.current = false;
    return () => {
      isLeft.current = true;
      clearTimeout(timer.current);
    };
  }, []);

  const setIsEditing = useCallback(
    (isBusy: boolean) => {
      if (isLeft.current) return;
      setEditing(isBusy);
      navigation.setParams(isBusy ? closing : { isClosing: undefined });
    },
    [navigation],
  );
  const closeAfter = useCallback(
    (milliseconds: number, outcome: Outcome = 'saved') => {
      // Whoever has left may be in another form by now.
      if (isLeft.current) return;
      const close = () => {
        sayDone(outcome);
        leaveForm();
      };
      if (milliseconds === 0) return close();
      setIsEditing(true);
      timer.current = setTimeout(close, milliseconds);
    },
    [leaveForm, setIsEditing],
  );
  return { isEditing, setIsEditing, closeAfter };
}
