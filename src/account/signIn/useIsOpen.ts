import { useEffect, useRef } from 'react';

/**
 * Returns a function that checks whether the screen is still open. If the user has gone back, a login or registration
 * must not continue.
 */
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
