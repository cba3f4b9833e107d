import { type ComponentType, memo, type ReactNode, Suspense, use } from 'react';
import type { LazyScreen, Screens } from './lazyScreen';

/** Draws a screen as soon as its code is there. */
export const LazyScreenView = memo(function LazyScreenView({ screen, ...props }: { screen: LazyScreen }) {
  const Component = screen.component ?? use(screen.load());
  return <Component {...props} />;
});

/** What a navigator with lazy screens takes as its `screenLayout`. */
export const lazyScreenLayout = ({ children }: { children: ReactNode }) => (
  <Suspense fallback={null}>{children}</Suspense>
);

/** The `Screen` elements of a table, for the navigator that `Screen` belongs to. */
export const screensOf = (Screen: AnyScreen, screens: Screens) =>
  Object.entries(screens).map(([name, screen]) => (
    <Screen key={name} name={name}>
      {(props: object) => <LazyScreenView screen={screen} {...props} />}
    </Screen>
  ));

// biome-ignore lint/suspicious/noExplicitAny: every navigator types its screens by a list of its own
type AnyScreen = ComponentType<any>;
