import type { StackCardStyleInterpolator, StackNavigationOptions } from '@react-navigation/stack';
import { defaultStyleSheetFactory, useTheme } from '../theme/createThemedStyles';

/**
 * The options that every stack gives its screens. They follow the selected theme, so a navigator asks
 * for them each time it draws. A "modal" slides in from the bottom, anything else from the right.
 */
export function useScreenOptions(kind = 'screen', extra?: StackNavigationOptions): StackNavigationOptions {
  const [, { text, background }] = useTheme(defaultStyleSheetFactory);
  const isModal = kind === 'modal';
  return {
    gestureEnabled: true,
    title: '',
    headerTitle: '',
    // The layouts of the screens draw their own header controls.
    headerLeft: () => null,
    headerShadowVisible: false,
    headerTintColor: text,
    headerStyle: { backgroundColor: background },
    cardStyle: { backgroundColor: background },
    ...extra,
    animation: isModal ? 'slide_from_bottom' : 'slide_from_right',
    cardStyleInterpolator: isModal ? fromBottom : fromRight,
  };
}

/** Many themes let the picture behind the screens shine through, so the screen below makes room. */
const slideAlong =
  (axis: 'x' | 'y'): StackCardStyleInterpolator =>
  ({ current, next, layouts: { screen } }) => {
    const distance = axis === 'x' ? screen.width : screen.height;
    const offset = current.progress.interpolate({ inputRange: [0, 1], outputRange: [distance, 0] });
    const opacity = next?.progress.interpolate({
      inputRange: [0, 0.7],
      outputRange: [1, 0],
      extrapolate: 'clamp',
    });
    return {
      cardStyle: {
        transform: [axis === 'x' ? { translateX: offset } : { translateY: offset }],
        opacity: opacity ?? 1,
      },
    };
  };

const fromRight = slideAlong('x');
const fromBottom = slideAlong('y');
