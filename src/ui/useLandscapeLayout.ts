import { useSafeAreaFrame } from 'react-native-safe-area-context';
import { readFontScale } from '#/platform/fontScale';

/** Screens shorter than this are phones held sideways. */
const MIN_UPRIGHT_HEIGHT = 480;

/**
 * Returns whether the screen is so short that its content has to be arranged side by side. The height doesn't come from
 * `useWindowDimensions`, because that height shrinks when a keyboard covers the page.
 */
export const useLandscapeLayout = (): boolean => useSafeAreaFrame().height < MIN_UPRIGHT_HEIGHT;

/** Like `useLandscapeLayout`, for screens with text above the content. Larger font sizes leave less room for it. */
export const useLandscapeLayoutForTexts = (): boolean =>
  useSafeAreaFrame().height < MIN_UPRIGHT_HEIGHT * readFontScale();
