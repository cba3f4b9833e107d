import { useState } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { MS_IN_A_MINUTE } from '#/core/time';
import { useFormContext } from '#/ui/forms/formContext';
import { ListItem } from '#/ui/ListItem';
import { TimerPickerModal } from '#/ui/pickers/TimerPickerModal';

interface PickedTime {
  hour: number;
  minute: number;
}

interface AppDateTimePickerModalProps {
  durationUnitLabel: string;
  /** Returns the text on the right side of the row. */
  durationUnitCalculator(values: Readonly<Record<string, unknown>>): string;
  /** Functions that calculate form fields from the picked time, by the name of the field. */
  calculations: Readonly<Record<string, (time: PickedTime) => number>>;
  style?: StyleProp<ViewStyle>;
}

/** A form row that opens a picker for hours and minutes. */
export function AppDateTimePickerModal(props: AppDateTimePickerModalProps) {
  const { durationUnitLabel, durationUnitCalculator, calculations, style } = props;
  const { values, setFieldValue, setFieldTouched } = useFormContext();
  const [isOpen, setIsOpen] = useState(false);
  const minutes = Math.floor(Number(values.duration ?? 0) / MS_IN_A_MINUTE);

  const save = (time: PickedTime) => {
    for (const [name, calculate] of Object.entries(calculations)) {
      setFieldValue(name, calculate(time));
      setFieldTouched(name);
    }
  };

  return (
    <>
      <ListItem
        label={durationUnitLabel}
        rightElement={durationUnitCalculator(values)}
        onPress={() => setIsOpen(true)}
        style={style}
      />
      <TimerPickerModal
        label={durationUnitLabel}
        showPicker={isOpen}
        handleBackdropPress={() => setIsOpen(false)}
        initialValue={{
          hour: Number(values.hour) || Math.floor(minutes / 60),
          minute: Number(values.minute) || minutes % 60,
        }}
        onSave={save}
      />
    </>
  );
}
