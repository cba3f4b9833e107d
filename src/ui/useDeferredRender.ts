import { useDeferredValue, useEffect, useState } from 'react';

/** The longest delay for a part of a new screen. By then, the screen's transition has ended. */
const MAX_DELAY_MS = 600;

/**
 * Returns whether to render the less urgent part of a new screen. That part is first left out, and then rendered in the
 * background. If devices report all the time, background rendering could take seconds, so the part is rendered normally
 * after the screen's transition.
 */
export function useDeferredRender(isImmediate = false): boolean {
  const isRendered = useDeferredValue(true, isImmediate);
  const [isOverdue, setIsOverdue] = useState(false);
  useEffect(() => {
    if (isRendered) return;
    const timer = setTimeout(() => setIsOverdue(true), MAX_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isRendered]);
  return isRendered || isOverdue;
}
