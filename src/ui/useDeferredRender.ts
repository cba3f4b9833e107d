import { useDeferredValue, useEffect, useState } from 'react';

/** The longest delay for a part of a new screen. By then, the screen's transition has ended. */
const MAX_DELAY_MS = 600;

/**
 * Returns whether to render the less urgent part of a new screen. At first, React renders that part in the background.
 * Frequent reports from devices could delay this by seconds, so the part is rendered normally after `MAX_DELAY_MS`.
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
