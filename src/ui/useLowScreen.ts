import { useWindowDimensions } from 'react-native';

/** No phone that is held upright is as low as this. */
const LOW = 480;

/** Whether what lies below one another on a phone held upright has to lie side by side. */
export const useLowScreen = (): boolean => useWindowDimensions().height < LOW;
