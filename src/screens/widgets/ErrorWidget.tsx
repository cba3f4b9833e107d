import { View } from 'react-native';
import { Label } from '#/ui/Label';
import { PressableBox } from '#/ui/PressableBox';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import type { WidgetProps } from './widgetProps';

/** Shown for an entity whose product has no widget that this app knows. */
export function ErrorWidget({
  entity: { name = '' },
  navigateToDetails,
}: Pick<WidgetProps, 'entity' | 'navigateToDetails'>) {
  const [styles] = useTheme(sheet);
  return (
    <PressableBox
      accessibilityLabel={name}
      disabled={!navigateToDetails}
      onPress={() => navigateToDetails?.()}
      style={styles.card}
    >
      <View style={styles.untouchable}>
        <Label text="Error while loading the config" />
        <Label text={`Device: ${name}`} />
      </View>
    </PressableBox>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  card: { marginBottom: 12, borderRadius: size.borderRadius },
  untouchable: { pointerEvents: 'none' },
}));
