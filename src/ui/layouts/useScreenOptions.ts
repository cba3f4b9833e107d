import type { StackNavigationOptions } from '@react-navigation/stack';
import { defaultStyleSheetFactory, useTheme } from '../theme/createThemedStyles';

/**
 * The options that every stack gives its screens. They follow the selected theme, so a navigator asks
 * for them each time it draws. A "modal" slides in from the bottom, anything else from the right.
 */
export function useScreenOptions(kind = 'screen', extra?: StackNavigationOptions): StackNavigationOptions {
  const [, { text, background }] = useTheme(defaultStyleSheetFactory);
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
    animation: kind === 'modal' ? 'slide_from_bottom' : 'slide_from_right',
  };
}
