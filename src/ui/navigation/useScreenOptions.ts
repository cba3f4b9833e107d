import type { StackCardStyleInterpolator, StackNavigationOptions } from '@react-navigation/stack';
import { prefersReducedMotion } from '#/platform/prefersReducedMotion';
import { defaultStyleSheetFactory, useTheme } from '../theme/createThemedStyles';

/**
 * Returns the options for the screens of a stack. They depend on the selected theme, so navigators call this at each
 * render. A "modal" slides in from the bottom, all others from the right.
 */
export function useScreenOptions(kind = 'screen', extra?: StackNavigationOptions): StackNavigationOptions {
  const [, { text, background }] = useTheme(defaultStyleSheetFactory);
  const isModal = kind === 'modal';
  return {
    gestureEnabled: true,
    title: '',
    // The screens' layouts render their own headers. An empty title would still be a heading that gets the focus.
    headerTitle: () => null,
    headerLeft: () => null,
    headerShadowVisible: false,
    headerTintColor: text,
    headerStyle: { backgroundColor: background },
    // By default, screens that fill the window grow with their content, so lists on them wouldn't scroll.
    cardStyle: { flex: 1, overflow: 'hidden', backgroundColor: background },
    ...extra,
    animation: prefersReducedMotion() ? 'none' : isModal ? 'slide_from_bottom' : 'slide_from_right',
    cardStyleInterpolator: slideAlong(isModal ? 'y' : 'x', isOpaqueColor(background)),
  };
}

/**
 * Slides a new screen in along an axis. If the theme's background is translucent, the screen below is faded out,
 * because it would be visible through the new one.
 */
const slideAlong =
  (axis: 'x' | 'y', isOpaque: boolean): StackCardStyleInterpolator =>
  ({ current, next, layouts: { screen } }) => {
    const distance = axis === 'x' ? screen.width : screen.height;
    const offset = current.progress.interpolate({ inputRange: [0, 1], outputRange: [distance, 0] });
    const opacity = next?.progress.interpolate({
      inputRange: [0, 0.7],
      outputRange: [1, isOpaque ? 1 : 0],
      extrapolate: 'clamp',
    });
    return {
      cardStyle: {
        transform: [axis === 'x' ? { translateX: offset } : { translateY: offset }],
        opacity: opacity ?? 1,
      },
    };
  };

/** Whether a theme's colour has the form "#rrggbb". Other colours have an alpha value or are "transparent". */
export const isOpaqueColor = (color: string): boolean => /^#[\da-f]{6}$/i.test(color);
