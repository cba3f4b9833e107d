import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { formatTime } from '#/i18n/dateLocales';
import { RoutineItemIcon } from '#/icons';
import { Box } from '#/ui/Box';
import { Label } from '#/ui/Label';
import { Toggle } from '#/ui/Toggle';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { describeDays } from '../describeDays';

interface RoutineItemProps {
  routine: Routine;
  handleTogglePress(isEnabled: boolean): void;
  onPress(): void;
}

export function RoutineItem({ routine, handleTogglePress, onPress }: RoutineItemProps) {
  const { t } = useTranslation();
  const [styles, { text, accent }] = useTheme(sheet);
  const { name, isEnabled, dayOfWeek, hour, minute } = routine;
  return (
    <Box style={styles.card}>
      <Touchable accessibilityLabel={name} accessibilityHint={name} onPress={onPress} style={styles.row}>
        <RoutineItemIcon iconColor={text} accentColor={accent} />
        <View style={styles.texts}>
          <Label text={name} numberOfLines={1} />
          <Label small text={`${describeDays(dayOfWeek, t)} ${formatTime(hour, minute)}`} numberOfLines={1} />
        </View>
      </Touchable>
      <Toggle
        accessibilityLabel={name}
        value={isEnabled}
        onChange={handleTogglePress}
        style={styles.toggle}
      />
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
  toggle: { marginRight: size.l },
}));
