import { useState } from 'react';
import { ListItem } from '#/ui/ListItem';
import { TimerPickerModal } from '#/ui/pickers/TimerPickerModal';
import type { Clock } from './criteria';

interface TimeRowProps {
  label: string;
  text: string;
  pickerLabel: string;
  value: Clock;
  onChange(value: Clock): void;
}

/** A row for a time of day or a duration. Pressing it opens a time picker. */
export function TimeRow({ label, text, pickerLabel, value, onChange }: TimeRowProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <ListItem label={label} rightElement={text} onPress={() => setIsOpen(!isOpen)} />
      <TimerPickerModal
        showPicker={isOpen}
        label={pickerLabel}
        initialValue={value}
        handleBackdropPress={() => setIsOpen(false)}
        onSave={onChange}
      />
    </>
  );
}
