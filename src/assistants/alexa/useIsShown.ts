import { useCallback, useEffect, useRef } from 'react';

/** Tells what has taken its time whether the sheet that began it still shows. */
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
