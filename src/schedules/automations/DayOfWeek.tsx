/*
 * Lets the user pick weekdays, numbered 1 to 7 from Monday. It keeps no selection of its own: the
 * parent passes the days in, and each press hands back a complete new array for the parent to
 * store and pass in again.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { Label } from '#/ui/Label';
import { Toggle } from '#/ui/Toggle';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

/** From Monday to Sunday. */
const WEEK = [1, 2, 3, 4, 5, 6, 7];

interface DayOfWeekProps {
  /** In the order in which they were picked. */
  days: readonly number[];
  /**
   * Receives the whole selection, not just the day that changed. It can be empty.
   */
  onChange(days: number[]): void;
}

/** The weekdays to pick, one by one or all at once. */
export function DayOfWeek({ days, onChange }: DayOfWeekProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  // Decides the toggle's state and what it adds. For [7, 6] the missing days are 1 to 5, so
  // switching on gives [7, 6, 1, 2, 3, 4, 5], without duplicates and with the picked days still
  // first. Switching off gives an empty array.
  const missing = WEEK.filter((day) => !days.includes(day));
  const everyDay = t('routine:every_day');
  return (
    <View style={styles.field}>
      <View style={styles.all}>
        <Label secondary text={everyDay} />
        <Toggle
          accessibilityLabel={everyDay}
          value={missing.length === 0}
          onChange={(isEveryDay) => onChange(isEveryDay ? [...days, ...missing] : [])}
        />
      </View>
      <Label secondary text={t('routine:days_input_label')} />
      <View style={styles.days}>
        {WEEK.map((day) => {
          // With [7, 6] picked, pressing 6 gives [7], and pressing 3 gives [7, 6, 3]. Both cases
          // build a new array, because the parent's array is read-only here.
          const isPicked = days.includes(day);
          return (
            <Touchable
              key={day}
              accessibilityLabel={t(`routine:dayOfWeekShort:${day}`)}
              selected={isPicked}
              reach={2}
              style={[styles.day, isPicked && styles.picked]}
              onPress={() => onChange(isPicked ? days.filter((other) => other !== day) : [...days, day])}
            >
              <Label small text={t(`routine:dayOfWeekShort:${day}`)} style={isPicked && styles.pickedText} />
            </Touchable>
          );
        })}
      </View>
    </View>
  );
}

const sheet = createThemedStyles(({ card, primary, button, size }) => ({
  field: { gap: size.m },
  all: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  days: { flexDirection: 'row', justifyContent: 'space-between' },
  day: {
    width: 40,
    height: 40,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: card,
  },
  picked: { backgroundColor: primary },
  pickedText: { color: button.text },
}));
