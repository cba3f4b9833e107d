import { useState } from 'react';
import { ListItem } from '#/ui/ListItem';
import { TimerPickerModal } from '#/ui/pickers/TimerPickerModal';
import type { Clock } from './moments';

interface TimeRowProps {
  label: string;
  text: string;
  /** The heading of the wheels. */
  pickerLabel: string;
  value: Clock;
  onChange(value: Clock): void;
}

/** A time, or how long something takes, with the wheels to set it. */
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
