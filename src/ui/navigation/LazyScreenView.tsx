import { memo, useEffect, useState } from 'react';
import type { LazyScreen } from './lazyScreen';

/**
 * Draws a screen as soon as its code is there. React's own way to wait would hold a screen back for
 * up to 300 ms, so that several appear together.
 */
export const LazyScreenView = memo(function LazyScreenView({ screen, ...props }: { screen: LazyScreen }) {
  const [, setLoaded] = useState(() => screen.component);
  const [failure, setFailure] = useState<{ error: unknown }>();
  useEffect(() => {
    // Also when the code is there by now: it may have come since this was drawn, and changes nothing otherwise.
    screen.load().then(
      (component) => setLoaded(() => component),
      (error) => setFailure({ error }),
    );
  }, [screen]);

  if (failure) throw failure.error;
  return screen.component ? <screen.component {...props} /> : null;
});
