import { useEffect, useRef, useState } from 'react';
import { isExpired } from '#/communication/pendingCommands/commandRules';
import { useDeviceState } from '#/control/useDeviceState';
import { cancelLater, runLater } from './vacuumTimers';

/** How long to wait for another choice before the last one is sent, in milliseconds. */
const DEBOUNCE_MS = 1000;

/**
 * Returns a choice that changes on the screen immediately, and a function to change it. If the user quickly tries
 * several values, only the first and the last are sent to the vacuum.
 */
export function useThrottledChoice(
  localDeviceId: string,
  traitId: string,
  defaultValue: number,
): [shown: number, choose: (value: number) => void] {
  const [reported, write] = useDeviceState(localDeviceId, traitId, defaultValue);
  const [shown, setShown] = useState(reported);
  useEffect(() => setShown(reported), [reported]);
  const chosenAt = useRef(0);

  const choose = (value: number) => {
    setShown(value);
    const elapsed = Date.now() - chosenAt.current;
    chosenAt.current = Date.now();
    cancelLater(localDeviceId, traitId);
    if (value === reported) return;
    if (elapsed > DEBOUNCE_MS) void write(value);
    else
      runLater(localDeviceId, traitId, DEBOUNCE_MS, () => {
        // If the phone has slept in the meantime, the choice is outdated.
        if (isExpired(chosenAt.current)) setShown(reported);
        else void write(value);
      });
  };
  return [shown, choose];
}
