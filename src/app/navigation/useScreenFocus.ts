import { useEffect } from 'react';
import { navigationRef } from '#/core/navigation/navigation';
import { followScreens } from '#/platform/screenFocus';

/** Whoever goes by keyboard or by ear comes along to each screen, and back to where they were. */
export function useScreenFocus(): void {
  useEffect(() => {
    const focus = followScreens();
    const follow = () => {
      const key = navigationRef.getCurrentRoute()?.key;
      if (key) focus.show(key);
    };
    const stop = navigationRef.addListener('state', follow);
    return () => {
      stop();
      focus.stop();
    };
  }, []);
}
