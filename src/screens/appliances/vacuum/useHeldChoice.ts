import { useEffect, useRef, useState } from 'react';
import { isTooOld } from '#/communication/orders/orderRules';
import { useDeviceState } from '#/control/useDeviceState';
import { cancelLater, runLater } from './vacuumTimers';

/** Milliseconds between two choices that are one and the same search for the right one. */
const HOLD_OFF = 1000;

/**
 * A choice that shows at once and reaches the vacuum calmly: of several in a row it hears the first at
 * once, and the last when the user has made up their mind.
 */
export function useHeldChoice(
  localDeviceId: string,
  traitId: string,
  usual: number,
): [shown: number, choose: (value: number) => void] {
  const [reported, write] = useDeviceState(localDeviceId, traitId, usual);
  const [shown, setShown] = useState(reported);
  useEffect(() => setShown(reported), [reported]);
  const chosenAt = useRef(0);

  const choose = (value: number) => {
    setShown(value);
    const elapsed = Date.now() - chosenAt.current;
    chosenAt.current = Date.now();
    cancelLater(localDeviceId, traitId);
    if (value === reported) return;
    if (elapsed > HOLD_OFF) void write(value);
    else
      runLater(localDeviceId, traitId, HOLD_OFF, () => {
        // The phone may have been put away meanwhile.
        if (isTooOld(chosenAt.current)) setShown(reported);
        else void write(value);
      });
  };
  return [shown, choose];
}
