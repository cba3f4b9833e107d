import type { NavigationProp, ParamListBase, RouteProp } from '@react-navigation/native';
import type { ComponentType } from 'react';
import { wantsLessMotion } from '#/platform/lessMotion';
import { useDrawnInTurn } from '../useDrawnInTurn';
import { LazyScreenView } from './LazyScreenView';
import type { LazyScreen, Screens } from './lazyScreen';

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
