import type { NavigationProp, ParamListBase, RouteProp } from '@react-navigation/native';
import { type ComponentType, memo, useEffect, useState } from 'react';
import { wantsLessMotion } from '#/platform/lessMotion';
import { useDrawnInTurn } from '../useDrawnInTurn';
import type { LazyScreen, Screens } from './lazyScreen';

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

interface ScreenProps {
  navigation: NavigationProp<ParamListBase>;
  route: RouteProp<ParamListBase>;
}

/**
 * A screen that slides in begins as an empty card: a cheap phone would stand still until all of it is
 * drawn. What is on it follows while it is still on its way.
 */
function SlidingScreen({ screen, ...props }: { screen: LazyScreen } & ScreenProps) {
  const { navigation, route } = props;
  const standsAtOnce = wantsLessMotion() || navigation.getState().routes[0]?.key === route.key;
  return useDrawnInTurn(standsAtOnce) && <LazyScreenView screen={screen} {...props} />;
}

/** The `Screen` elements of a table, for the stack that `Screen` belongs to. */
export const screensOf = (Screen: AnyScreen, screens: Screens) =>
  Object.entries(screens).map(([name, screen]) => (
    <Screen key={name} name={name}>
      {(props: ScreenProps) => <SlidingScreen screen={screen} {...props} />}
    </Screen>
  ));

// biome-ignore lint/suspicious/noExplicitAny: every navigator types its screens by a list of its own
type AnyScreen = ComponentType<any>;
