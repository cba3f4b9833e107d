import type { ViewStyle } from 'react-native';

/** Limits the drags that a browser uses for scrolling. The component handles all others. */
const touchAction = (value: 'none' | 'pan-y') => ({ touchAction: value, userSelect: 'none' }) as ViewStyle;

export const handlesSidewaysDrags = touchAction('pan-y');
export const handlesEveryDrag = touchAction('none');
