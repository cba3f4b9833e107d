import { type ComponentType, memo, useEffect, useState } from 'react';
import type { LazyScreen, Screens } from './lazyScreen';

/**
 * Draws a screen as soon as its code is there. React's own way to wait would hold a screen back for
 * up to 300 ms, so that several appear together.
 */
export const LazyScreenView = memo(function LazyScreenView({ screen, ...props }: { screen: LazyScreen }) {
  const [, setLoaded] = useState<LazyScreen>();
  const [failure, setFailure] = useState<{ error: unknown }>();
  useEffect(() => {
    if (!screen.component)
      screen.load().then(
        () => setLoaded(screen),
        (error) => setFailure({ error }),
      );
  }, [screen]);

  if (failure) throw failure.error;
  return screen.component ? <screen.component {...props} /> : null;
});

/** The `Screen` elements of a table, for the navigator that `Screen` belongs to. */
export const screensOf = (Screen: AnyScreen, screens: Screens) =>
  Object.entries(screens).map(([name, screen]) => (
    <Screen key={name} name={name}>
      {(props: object) => <LazyScreenView screen={screen} {...props} />}
    </Screen>
  ));

// biome-ignore lint/suspicious/noExplicitAny: every navigator types its screens by a list of its own
type AnyScreen = ComponentType<any>;
