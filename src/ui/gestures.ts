import type { ViewStyle } from 'react-native';

/** Limits which drags the browser uses for scrolling. The component handles the rest. */
const touchAction = (value: 'none' | 'pan-y') => ({ touchAction: value, userSelect: 'none' }) as ViewStyle;

export const handlesSidewaysDrags = touchAction('pan-y');
export const handlesEveryDrag = touchAction('none');
