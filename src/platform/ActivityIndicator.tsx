import type { ActivityIndicatorProps } from 'react-native';
import { ActivityIndicator as WebActivityIndicator } from 'react-native-web';

/**
 * Hidden from screen readers if it has no label. In that case, it only decorates an element that announces its own
 * progress.
 */
export const ActivityIndicator = (props: ActivityIndicatorProps) => (
  <WebActivityIndicator aria-hidden={!props.accessibilityLabel} {...props} />
);
