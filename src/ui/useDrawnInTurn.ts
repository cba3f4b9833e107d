import { useDeferredValue, useEffect, useState } from 'react';

/** By then a screen has come to rest. */
const SLIDE_MS = 600;

/**
 * Whether to draw what may follow the rest of a new screen: not at first, then piece by piece whenever
 * nothing else is to be drawn. Devices that report all the time would hold it back for seconds: once the
 * screen rests, its turn has come.
 */
export function useDrawnInTurn(isAtOnce = false): boolean {
  const isDrawn = useDeferredValue(true, isAtOnce);
  const [isDue, setIsDue] = useState(false);
  useEffect(() => {
    if (isDrawn) return;
    const timer = setTimeout(() => setIsDue(true), SLIDE_MS);
    return () => clearTimeout(timer);
  }, [isDrawn]);
  return isDrawn || isDue;
}
