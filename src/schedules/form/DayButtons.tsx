import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { Label } from '#/ui/Label';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

export interface WeekdayInfo {
  name: string;
  /** 1 is Monday. */
  index: number;
}

interface DayButtonsProps {
  daysOfWeek: readonly WeekdayInfo[];
  selected: readonly number[];
  onPress(day: number): void;
}

export function DayButtons({ daysOfWeek, selected, onPress }: DayButtonsProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.row}>
      {daysOfWeek.map(({ name, index }) => {
        const isSelected = selected.includes(index);
        return (
          <Touchable
            key={index}
            reach={2}
            selected={isSelected}
            accessibilityLabel={t(`routine:dayOfWeek:${index}`)}
            onPress={() => onPress(index)}
            style={[styles.day, isSelected && styles.selected]}
          >
            <Label small text={name} style={isSelected && styles.selectedText} />
          </Touchable>
        );
      })}
    </View>
  );
}

const sheet = createThemedStyles(({ primary, card, button }) => ({
  row: { flexDirection: 'row', justifyContent: 'space-between' },
  day: {
    width: 40,
    height: 40,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: card,
  },
  selected: { backgroundColor: primary },
  selectedText: { color: button.text },
}));
