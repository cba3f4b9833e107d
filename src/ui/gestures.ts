import type { ViewStyle } from 'react-native';

/** Where a browser may scroll by itself; the component deals with every other drag. */
const touchAction = (value: 'none' | 'pan-y') => ({ touchAction: value, userSelect: 'none' }) as ViewStyle;

export const handlesSidewaysDrags = touchAction('pan-y');
export const handlesEveryDrag = touchAction('none');
