import { useCallback, useEffect, useRef } from 'react';

/** Returns a function with which slow tasks check whether the sheet that started them is still visible. */
export function useIsShown(isVisible: boolean): () => boolean {
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = isVisible;
    return () => {
      isShown.current = false;
    };
  }, [isVisible]);
  return useCallback(() => isShown.current, []);
}
