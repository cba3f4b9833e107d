import { useSafeAreaFrame } from 'react-native-safe-area-context';
import { readFontScale } from '#/platform/fontScale';

/** No phone that is held upright is as low as this. A keyboard that only covers the page takes none of it. */
const LOW = 480;

/** Whether what lies below one another on a phone held upright has to lie side by side. */
export const useLowScreen = (): boolean => useSafeAreaFrame().height < LOW;

/** Whether texts as large as the user's leave as little room for what lies below them. */
export const useLowForTexts = (): boolean => useSafeAreaFrame().height < LOW * readFontScale();
