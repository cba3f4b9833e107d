import type { ActivityIndicatorProps } from 'react-native';
import { ActivityIndicator as WebActivityIndicator } from 'react-native-web';

/** Without a name it only decorates what says by itself that it is at work. */
export const ActivityIndicator = (props: ActivityIndicatorProps) => (
  <WebActivityIndicator aria-hidden={!props.accessibilityLabel} {...props} />
);
