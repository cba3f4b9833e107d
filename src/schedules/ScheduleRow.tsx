import { type ReactNode, useId } from 'react';
import { View } from 'react-native';
import { Box } from '#/ui/Box';
import { Label } from '#/ui/Label';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

interface ScheduleRowProps {
  name: string;
  icon: ReactNode;
  /** Shown below the name. */
  when: ReactNode;
  /** Shown on the right, next to the button that opens the form. */
  control: ReactNode;
  onPress(): void;
}

/** A routine or a timer in its list. */
export function ScheduleRow({ name, icon, when, control, onPress }: ScheduleRowProps) {
  const [styles] = useTheme(sheet);
  const time = useId();
  return (
    <Box style={styles.card}>
      <Touchable accessibilityLabel={name} aria-describedby={time} onPress={onPress} style={styles.row}>
        {icon}
        <View style={styles.texts}>
          <Label text={name} numberOfLines={1} />
          <View nativeID={time}>{when}</View>
        </View>
      </Touchable>
      <View style={styles.control}>{control}</View>
    </Box>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  card: { padding: 0, alignItems: 'center' },
  row: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: size.l,
    padding: size.l,
    borderRadius: 16,
  },
  texts: { flex: 1, gap: 4 },
  control: { marginRight: size.l },
}));
