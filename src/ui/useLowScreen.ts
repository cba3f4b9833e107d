import { useWindowDimensions } from 'react-native';
import { readFontScale } from '#/platform/fontScale';

/** No phone that is held upright is as low as this. */
const LOW = 480;

/** Whether what lies below one another on a phone held upright has to lie side by side. */
export const useLowScreen = (): boolean => useWindowDimensions().height < LOW;

/** Whether texts as large as the user's leave as little room for what lies below them. */
export const useLowForTexts = (): boolean => useWindowDimensions().height < LOW * readFontScale();
