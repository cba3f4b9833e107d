import type { ReactNode } from 'react';
import { View } from 'react-native';
import { lampDualThemedStyles } from '#/control/lamps/lampDualThemedStyles';
import { useTheme } from '#/ui/theme/createThemedStyles';
import type { Lamp } from './Lamp';

/** Dims the controls of a group while its lamps are still applying a change. */
export function LampFrame({ lamp, children }: { lamp: Lamp; children: ReactNode }) {
  const [styles] = useTheme(lampDualThemedStyles);
  return (
    <View>
      {children}
      {lamp.isBusy && <View style={styles.activityIndicator} />}
    </View>
  );
}
