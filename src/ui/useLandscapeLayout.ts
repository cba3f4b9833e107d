import { useSafeAreaFrame } from 'react-native-safe-area-context';
import { readFontScale } from '#/platform/fontScale';

/** Screens shorter than this are phones held sideways. */
const MIN_UPRIGHT_HEIGHT = 480;

/**
 * Whether the screen is too short for its content, which then has to be arranged side by side. The height doesn't come
 * from `useWindowDimensions`, because that height shrinks when a keyboard covers the page.
 */
export const useLandscapeLayout = (): boolean => useSafeAreaFrame().height < MIN_UPRIGHT_HEIGHT;

/** Like `useLandscapeLayout`, for content below texts. Large texts leave less room, so the font size is considered. */
export const useLandscapeLayoutForTexts = (): boolean =>
  useSafeAreaFrame().height < MIN_UPRIGHT_HEIGHT * readFontScale();
