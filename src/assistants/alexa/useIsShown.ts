import { useCallback, useEffect, useRef } from 'react';

/** Tells what has taken its time whether the view that began it still shows. */
export function useIsShown(): () => boolean {
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return useCallback(() => isShown.current, []);
}
