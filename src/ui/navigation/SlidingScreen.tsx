import type { NavigationProp, ParamListBase, RouteProp } from '@react-navigation/native';
import type { ComponentType } from 'react';
import { prefersReducedMotion } from '#/platform/prefersReducedMotion';
import { useDeferredRender } from '../useDeferredRender';
import { LazyScreenView } from './LazyScreenView';
import type { LazyScreen, Screens } from './lazyScreen';

interface ScreenProps {
  navigation: NavigationProp<ParamListBase>;
  route: RouteProp<ParamListBase>;
}

/**
 * Renders a new screen. It slides in as an empty card, because a slow phone would freeze if it had to render the whole
 * screen first. The content appears while the card is still moving.
 */
function SlidingScreen({ screen, ...props }: { screen: LazyScreen } & ScreenProps) {
  const { navigation, route } = props;
  const rendersImmediately = prefersReducedMotion() || navigation.getState().routes[0]?.key === route.key;
  return useDeferredRender(rendersImmediately) && <LazyScreenView screen={screen} {...props} />;
}

/** `Screen` is the component of the stack that the screens belong to. */
export const screensOf = (Screen: AnyScreen, screens: Screens) =>
  Object.entries(screens).map(([name, screen]) => (
    <Screen key={name} name={name}>
      {(props: ScreenProps) => <SlidingScreen screen={screen} {...props} />}
    </Screen>
  ));

// biome-ignore lint/suspicious/noExplicitAny: every navigator types its screens with its own parameter list
type AnyScreen = ComponentType<any>;
