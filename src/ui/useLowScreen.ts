import { useWindowDimensions } from 'react-native';
import { useSafeAreaFrame } from 'react-native-safe-area-context';
import { readFontScale } from '#/platform/fontScale';

/** No phone that is held upright is as low as this. */
const LOW = 480;

/** Whether what lies below one another on a phone held upright has to lie side by side. */
export const useLowScreen = (): boolean => useWindowDimensions().height < LOW;

/**
 * Whether texts as large as the user's leave as little room for what lies below them. A keyboard that only covers the
 * page takes none of it.
 */
export const useLowForTexts = (): boolean => useSafeAreaFrame().height < LOW * readFontScale();
