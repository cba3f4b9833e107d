import { type StyleProp, View, type ViewStyle } from 'react-native';
import { AppFormInput } from '#/ui/forms/AppFormInput';
import { useFormContext } from '#/ui/forms/formContext';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { DayButtons, type WeekdayInfo } from './DayButtons';

interface AppDayOfWeekProps {
  /** The name of the form field that contains the days. */
  name: string;
  label: string;
  placeholder: string;
  labelDaysInput: string;
  daysOfWeek: readonly WeekdayInfo[];
  style?: StyleProp<ViewStyle>;
}

/** The form fields for a schedule's name and days. */
export function AppDayOfWeek(props: AppDayOfWeekProps) {
  const { name, label, placeholder, labelDaysInput, daysOfWeek, style } = props;
  const [styles] = useTheme(sheet);
  const { values, setFieldValue } = useFormContext();
  const days = values[name] as number[];
  const toggle = (day: number) =>
    setFieldValue(name, days.includes(day) ? days.filter((other) => other !== day) : [...days, day]);
  return (
    <View style={[styles.fields, style]}>
      <AppFormInput name="name" label={label} placeholder={placeholder} returnKeyType="next" />
      <Label secondary text={labelDaysInput} />
      <DayButtons daysOfWeek={daysOfWeek} selected={days} onPress={toggle} />
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({ fields: { gap: size.l } }));
