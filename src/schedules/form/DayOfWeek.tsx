import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { DAYS_OF_WEEK } from '#/core/time';
import { useFormContext } from '#/ui/forms/formContext';
import { Label } from '#/ui/Label';
import { Toggle } from '#/ui/Toggle';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { DayButtons } from './DayButtons';
import { useShortDays } from './useShortDays';

interface DayOfWeekProps {
  /** The form's field that holds the days. */
  name: string;
  /** Kept by the owner, who starts it as true when all seven days are chosen. */
  isAllSelected: boolean;
  setIsAllSelected(isAllSelected: boolean): void;
}

/** The days of a week, one by one or all at once. */
export function DayOfWeek({ name, isAllSelected, setIsAllSelected }: DayOfWeekProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { values, setFieldValue } = useFormContext();
  const days = values[name] as number[];

  const toggleAll = () => {
    setIsAllSelected(!isAllSelected);
    const missing = DAYS_OF_WEEK.filter((day) => !days.includes(day));
    setFieldValue(name, isAllSelected ? [] : [...days, ...missing]);
  };
  const toggle = (day: number) => {
    const others = days.filter((other) => other !== day);
    const next = days.includes(day) ? others : [...days, day];
    setIsAllSelected(next.length === DAYS_OF_WEEK.length);
    setFieldValue(name, next);
  };

  return (
    <View style={styles.fields}>
      <View style={styles.every}>
        <Label secondary text={t('routine:every_day')} />
        <Toggle accessibilityLabel={t('routine:every_day')} value={isAllSelected} onChange={toggleAll} />
      </View>
      <Label secondary text={t('routine:days_input_label')} />
      <DayButtons daysOfWeek={useShortDays()} selected={days} onPress={toggle} />
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  fields: { gap: size.m },
  every: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
}));
