import { memo, useEffect, useState } from 'react';
import type { LazyScreen } from './lazyScreen';

/**
 * Renders a screen as soon as its code has loaded. React's `Suspense` could take up to 300 ms longer, because it waits
 * to show several screens together.
 */
export const LazyScreenView = memo(function LazyScreenView({ screen, ...props }: { screen: LazyScreen }) {
  const [, setLoaded] = useState(() => screen.component);
  const [failure, setFailure] = useState<{ error: unknown }>();
  useEffect(() => {
    // The code may have loaded just after the first render. Without this call, the screen would then stay empty.
    screen.load().then(
      (component) => setLoaded(() => component),
      (error) => setFailure({ error }),
    );
  }, [screen]);

  if (failure) throw failure.error;
  return screen.component ? <screen.component {...props} /> : null;
});
