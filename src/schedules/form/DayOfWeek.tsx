import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { DAYS_OF_WEEK } from '#/core/time';
import { Label } from '#/ui/Label';
import { Toggle } from '#/ui/Toggle';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { DayButtons } from './DayButtons';
import { useShortDays } from './useShortDays';

interface DayOfWeekProps {
  /** The selected days, in the order in which they were picked. */
  days: readonly number[];
  onChange(days: number[]): void;
}

/** The fields for selecting days of the week, one by one or all at once. */
export function DayOfWeek({ days, onChange }: DayOfWeekProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const missing = DAYS_OF_WEEK.filter((day) => !days.includes(day));
  return (
    <View style={styles.fields}>
      <View style={styles.every}>
        <Label secondary text={t('routine:every_day')} />
        <Toggle
          accessibilityLabel={t('routine:every_day')}
          value={missing.length === 0}
          onChange={(isEveryDay) => onChange(isEveryDay ? [...days, ...missing] : [])}
        />
      </View>
      <Label secondary text={t('routine:days_input_label')} />
      <DayButtons
        daysOfWeek={useShortDays()}
        selected={days}
        onPress={(day) =>
          onChange(days.includes(day) ? days.filter((other) => other !== day) : [...days, day])
        }
      />
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  fields: { gap: size.m },
  every: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
}));
