import { useEffect } from 'react';
import { navigationRef } from '#/core/navigation/navigation';
import { followScreens } from '#/platform/screenFocus';

/**
 * Moves the focus to each new screen, and back when the user returns. Users of keyboards and screen readers need this.
 */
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
