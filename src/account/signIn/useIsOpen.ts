import { useEffect, useRef } from 'react';

/** Tells whether the screen is still there: who goes back gives up the way into an account begun on it. */
export function useIsOpen(): () => boolean {
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  return () => isOpen.current;
}
