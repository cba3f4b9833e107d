import type { ActivityIndicatorProps } from 'react-native';
import { ActivityIndicator as WebActivityIndicator } from 'react-native-web';

/** A spinner. Screen readers ignore it if it has no label, since the element around it then announces the progress. */
export const ActivityIndicator = (props: ActivityIndicatorProps) => (
  <WebActivityIndicator aria-hidden={!props.accessibilityLabel} {...props} />
);
