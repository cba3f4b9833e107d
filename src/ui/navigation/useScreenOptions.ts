import type { StackCardStyleInterpolator, StackNavigationOptions } from '@react-navigation/stack';
import { wantsLessMotion } from '#/platform/lessMotion';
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
    // The layouts of the screens draw their own headers. An empty title would be a headline that takes the focus.
    headerTitle: () => null,
    headerLeft: () => null,
    headerShadowVisible: false,
    headerTintColor: text,
    headerStyle: { backgroundColor: background },
    // The navigator lets a page that fills the window grow with its content, whose lists then can't scroll.
    cardStyle: { flex: 1, overflow: 'hidden', backgroundColor: background },
    ...extra,
    animation: wantsLessMotion() ? 'none' : isModal ? 'slide_from_bottom' : 'slide_from_right',
    cardStyleInterpolator: slideAlong(isModal ? 'y' : 'x', isOpaqueColor(background)),
  };
}

/**
 * Moves a new screen in along an axis. Where the theme lets the picture behind the screens shine
 * through, the screen below would do so too: it makes room.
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

/** "#rrggbb"; others carry an alpha value or the word "transparent". */
export const isOpaqueColor = (color: string): boolean => /^#[\da-f]{6}$/i.test(color);
